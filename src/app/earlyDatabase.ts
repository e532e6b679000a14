import { openPersistDb } from '@/core/base/kept/database'

// The start waits for it: the browser opens it while the rest of the script runs.
void openPersistDb()
