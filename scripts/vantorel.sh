#!/bin/sh
# The desktop's icon starts this script. An upgrade of Debian may remove libraries that the program was built with, and
# the loader's error then shows only in a terminal.
"${0%.sh}/trade" --chosen "$@"
if [ $? -eq 127 ]; then
  busctl --user call org.freedesktop.Notifications /org/freedesktop/Notifications org.freedesktop.Notifications \
    Notify 'susssasa{sv}i' Vantorel 0 vantorel "Vantorel 要在终端里启动一次" \
    "多半是升级了系统。请打开程序的文件夹，在空白处按右键，选“在终端中打开”（LXDE 桌面直接按 F4），输入 ./run，按回车。" \
    0 1 urgency y 2 0 # stays until it is read
fi
