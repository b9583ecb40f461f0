ALTER TABLE player ADD COLUMN device BLOB; -- on which the user sits there, if that is known
