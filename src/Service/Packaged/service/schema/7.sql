-- Whether a host has opened the room. Hosts and their guests stay ready when strangers join; strangers get ready once all have come.
ALTER TABLE room ADD COLUMN friends INTEGER NOT NULL DEFAULT 0;
UPDATE room SET friends = 1 WHERE host_id IS NOT NULL;
