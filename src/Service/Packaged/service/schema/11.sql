-- The host who has brought a user along. All that came with the same one stay together among strangers; none: came alone.
ALTER TABLE player ADD COLUMN party INTEGER;

-- In public rooms, hosts and guests are ready when strangers are.
ALTER TABLE room DROP COLUMN friends;

-- Since when a user has had the seat, or waits there again. Once all seats are taken, everybody has to get ready some time.
ALTER TABLE player ADD COLUMN waits_since INTEGER NOT NULL DEFAULT 0;
