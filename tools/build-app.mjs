import { buildApp } from './build.mjs';
import { ensureInstalled, reportError } from './bootstrap.mjs';

try {
  await buildApp(await ensureInstalled());
} catch (error) {
  reportError(error);
}
