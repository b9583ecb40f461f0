ALTER TABLE player ADD COLUMN device BLOB; -- the device with which the user has joined, if it is known
