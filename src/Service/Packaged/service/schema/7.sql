-- Whether a host has opened it. He and his guests stay ready when strangers are let in; strangers are only once all have come.
ALTER TABLE room ADD COLUMN friends INTEGER NOT NULL DEFAULT 0;
UPDATE room SET friends = 1 WHERE host_id IS NOT NULL;
