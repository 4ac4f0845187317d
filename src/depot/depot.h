#pragma once

void registerdepot(); // makes the windows of this folder known by name
