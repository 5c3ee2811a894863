// Rules that store something run against an in-memory database.
import 'fake-indexeddb/auto';
