#include <cstdio>

int main()
{
    std::puts("There is no program to start yet; ./test builds and tests what it will stand on.");
}
