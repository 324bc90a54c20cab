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

/** Finds PostgreSQL and Chromium, which the tests need. Installs them when running as root on Debian. */
export async function ensureSystemDependencies() {
  const missing = [!postgresFolder() && 'postgresql', !chromium() && 'chromium'].filter(Boolean);
  if (missing.length && isRoot && onPath('apt-get')) {
    console.log(`Installing ${missing.join(' and ')} ...`);
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    await run('apt-get', ['update'], { env });
    const { ok, output } = await run('apt-get', ['install', '-y', '--no-install-recommends', ...missing], {
      env,
    });
    if (!ok) throw new ToolError(`apt-get could not install ${missing.join(' and ')}:\n${output}`);
  }
  return { postgres: postgresFolder(), chromium: chromium() };
}
