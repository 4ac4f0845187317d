/*
 * Times single steps that a cell goes through: conversion from what the database delivers,
 * formatting with a mask, and arithmetic. The operands are made before each loop, and
 * DoNotOptimize keeps the compiler from dropping results that nobody uses.
 */
#include "platform/value/convert.h"
#include "platform/value/format.h"

#include <benchmark/benchmark.h>

// A number as the database hands it over.
static void retrieveddecimal(benchmark::State &state)
{
    double number = 0.01;
    for (auto _ : state) {
        benchmark::DoNotOptimize(Decimal::fromdouble(number, 4));
        // Another number in each pass, so that the conversion does not meet one constant value
        // again and again: 0.01, 12.35, 24.69.
        number += 12.34;
    }
}
BENCHMARK(retrieveddecimal);

static void retrieveddate(benchmark::State &state)
{
    const QString text = "2004-02-10 08:30:00";
    for (auto _ : state)
        benchmark::DoNotOptimize(todate(text));
}
BENCHMARK(retrieveddate);

// Cells as they are painted.
static void paintednumber(benchmark::State &state)
{
    const Value number = Decimal::fromunits(123456750000);
    // Groups the thousands and shows two to four decimals.
    const QString mask = "#,##0.00##";
    for (auto _ : state)
        benchmark::DoNotOptimize(string(number, mask));
}
BENCHMARK(paintednumber);

static void painteddate(benchmark::State &state)
{
    const Value date = QDate(2004, 2, 10);
    const QString mask = "yyyy年mm月dd日";
    for (auto _ : state)
        benchmark::DoNotOptimize(string(date, mask));
}
BENCHMARK(painteddate);

static void linetotal(benchmark::State &state)
{
    const Value price = Decimal::fromunits(1234500000), quantity = Decimal::fromunits(10500000000);
    for (auto _ : state)
        benchmark::DoNotOptimize(price * quantity + quantity);
}
BENCHMARK(linetotal);
