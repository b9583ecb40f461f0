-- The seat at which the host sees the invited friend.
ALTER TABLE room_invite ADD COLUMN position INTEGER NOT NULL DEFAULT 0;
