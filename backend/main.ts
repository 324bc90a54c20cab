import { join } from 'node:path';
import { webServer } from './server.ts';
import { readSettings } from './settings.ts';
import { AppFiles } from './web/app-files.ts';

const settings = readSettings(process.env);
const app = new AppFiles(join(import.meta.dirname, '../dist/app'));
const server = webServer([], asked => app.answer(asked), settings.behindProxy);
server.listen(settings.port, () => console.log(`The shop is open at http://localhost:${settings.port}`));

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => {
    server.close();
    server.closeAllConnections();
  });
}
