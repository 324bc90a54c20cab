import { copyDataFolder } from '#backend/engine/testing/database-template';
import { recordShapes } from '#backend/registry/record-shapes';
import { demoDatabase } from './demo-database.ts';

// Copy a cached database, because creating and seeding one would take most of a test's time.
const { DATABASE_URL, DATA_DIR, DEMO_SHOP } = process.env;
if (!DATABASE_URL) await copyDataFolder(DATA_DIR!, DEMO_SHOP === 'yes' ? demoDatabase() : undefined);
// Tests write documents with no more fields than they need, which the command line would refuse.
for (const pattern of Object.keys(recordShapes)) Reflect.deleteProperty(recordShapes, pattern);
await import('../backend/main.ts');
