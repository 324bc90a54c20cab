import { existsSync, readdirSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { ToolError } from './bootstrap.mjs';
import { run } from './run.mjs';

const isRoot = process.getuid?.() === 0;
const onPath = name =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .map(folder => join(folder, name))
    .find(existsSync);

/** Debian installs the server binaries outside the PATH, in one folder per version. */
function postgresFolder() {
  const found = onPath('initdb');
  if (found) return join(found, '..');
  const versions = '/usr/lib/postgresql';
  const newestFirst = existsSync(versions) ? readdirSync(versions).sort((a, b) => b - a) : [];
  return newestFirst
    .map(version => join(versions, version, 'bin'))
    .find(bin => existsSync(join(bin, 'initdb')));
}

const chromium = () =>
  process.env.CHROMIUM ??
  ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'].map(onPath).find(Boolean);

/** Chromium's headless shell, a separate package on Debian. Tests need a third less CPU with it. */
const headlessChromium = () => process.env.CHROMIUM ?? onPath('chromium-headless-shell');

/**
 * Finds PostgreSQL and Chromium, which the tests need. Installs them when running as root on Debian.
 * `headlessChromium` falls back to Chromium itself.
 */
export async function ensureSystemDependencies() {
  const missing = [!postgresFolder() && 'postgresql', !chromium() && 'chromium'].filter(Boolean);
  if (isRoot && onPath('apt-get') && (missing.length || !headlessChromium())) {
    await apt('update');
    if (missing.length) {
      console.log(`Installing ${missing.join(' and ')} ...`);
      const { ok, output } = await apt('install', '-y', '--no-install-recommends', ...missing);
      if (!ok) throw new ToolError(`apt-get could not install ${missing.join(' and ')}:\n${output}`);
    }
    // Older releases do not have this package.
    if (!headlessChromium()) await apt('install', '-y', '--no-install-recommends', 'chromium-headless-shell');
  }
  return {
    postgres: postgresFolder(),
    chromium: chromium(),
    headlessChromium: headlessChromium() ?? chromium(),
  };
}

const apt = (...args) =>
  run('apt-get', args, { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }, timeout: 5 * 60_000 });
