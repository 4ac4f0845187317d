#pragma once

#include "platform/grid/gridcore.h"

#include <QObject>

// Rows without a view.
class DataStore : public QObject, public GridCore
{
    Q_OBJECT
public:
    explicit DataStore(QObject *parent = nullptr) : QObject(parent) { }
    using GridCore::property;

    int accepttext() override { return 1; } // nobody types here
};
