import './accept-incomplete-documents.ts'; // first, before other modules read the shapes
import { copyDataFolder } from '#backend/engine/testing/database-template';
import { demoDatabase } from './demo-database.ts';

// Copy a cached database, because creating and seeding one would take most of a test's time.
const { DATABASE_URL, DATA_DIR, DEMO_SHOP } = process.env;
if (!DATABASE_URL) await copyDataFolder(DATA_DIR!, DEMO_SHOP === 'yes' ? demoDatabase() : undefined);
await import('../backend/main.ts');
