CREATE TABLE event (                          -- that a device was told of, or would have been if it had listened
    id INTEGER PRIMARY KEY AUTOINCREMENT,     -- in the order in which they happened
    device BLOB NOT NULL REFERENCES device ON DELETE CASCADE,
    name TEXT NOT NULL,
    uuid TEXT NOT NULL,
    timestamp TEXT NOT NULL,
    UNIQUE (device, name)                     -- only the last of each kind, since the others say nothing more
) STRICT;
