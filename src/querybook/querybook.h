#pragma once

void registerquerybook(); // makes the windows of this folder known by name
