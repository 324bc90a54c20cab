import { existsSync, readdirSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { Failure } from './bootstrap.mjs';
import { run } from './run.mjs';

const isRoot = process.getuid?.() === 0;
const onPath = name =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .map(folder => join(folder, name))
    .find(existsSync);

/** Debian keeps the server's own programs away from the PATH, a folder for each version. */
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

/** What the tests need beside npm's packages. On a Debian machine root gets it installed. */
export async function programs() {
  const missing = [!postgresFolder() && 'postgresql', !chromium() && 'chromium'].filter(Boolean);
  if (missing.length && isRoot && onPath('apt-get')) {
    console.log(`Installing ${missing.join(' and ')} ...`);
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    await run('apt-get', ['update'], { env });
    const { ok, output } = await run('apt-get', ['install', '-y', '--no-install-recommends', ...missing], {
      env,
    });
    if (!ok) throw new Failure(`apt-get could not install ${missing.join(' and ')}:\n${output}`);
  }
  return { postgres: postgresFolder(), chromium: chromium() };
}
