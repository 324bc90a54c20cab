import { FolderInUse } from './documents/database/folder-lock.ts';
import { readSettings } from './settings.ts';
import { openShop, PortInUse } from './shop.ts';

try {
  const shop = await openShop(readSettings(process.env));
  console.log(`The shop is open at http://localhost:${shop.port}`);

  // Ctrl-C can reach us twice, from the terminal and from the program that started us.
  let closing: Promise<void> | undefined;
  for (const signal of ['SIGINT', 'SIGTERM'] as const)
    process.on(signal, () => {
      closing ??= shop.close();
    });
} catch (error) {
  const isKnown = error instanceof PortInUse || error instanceof FolderInUse;
  console.error(isKnown ? error.message : error);
  process.exitCode = 1;
}
