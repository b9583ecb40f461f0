-- The host who has brought a user along. All that came with the same one stay together among strangers; none: came alone.
ALTER TABLE player ADD COLUMN party INTEGER;

-- In public rooms, hosts and guests are ready when strangers are.
ALTER TABLE room DROP COLUMN friends;
