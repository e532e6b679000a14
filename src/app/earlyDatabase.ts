import { openPersistDb } from '@/core/base/database'

// The start waits for it: the browser opens it while the rest of the script runs.
void openPersistDb()
