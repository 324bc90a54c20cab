import { layDataFolder } from '../backend/documents/testing/database-template.ts';

// Making the embedded database would take most of a test's time.
if (!process.env['DATABASE_URL']) await layDataFolder(process.env['DATA_DIR']!);
await import('../backend/main.ts');
