#!/usr/bin/env python3
"""usage: make_archive.py ARCHIVE FILE...

Zips the files under the names given. A link becomes the file that it leads to, since the program refuses links.
"""

import sys
import zipfile
from pathlib import Path

with zipfile.ZipFile(sys.argv[1], "w") as archive:
    for name in sorted(sys.argv[2:]):
        entry = zipfile.ZipInfo(name)  # without a time, so that the same files give the same archive
        entry.external_attr = 0o100644 << 16
        archive.writestr(entry, Path(name).read_bytes(), zipfile.ZIP_DEFLATED)
