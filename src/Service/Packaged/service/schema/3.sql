CREATE TABLE event (                          -- for one device, which may have received it or not
    id INTEGER PRIMARY KEY AUTOINCREMENT,     -- in the order in which they happened
    device BLOB NOT NULL REFERENCES device ON DELETE CASCADE,
    name TEXT NOT NULL,
    uuid TEXT NOT NULL,
    timestamp TEXT NOT NULL,
    UNIQUE (device, name)                     -- only the last of each kind, because the others add nothing
) STRICT;
