// Runs on whatever Node the machine has, before anything is installed: only Node's own modules, no TypeScript.
import { spawn } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));

const [major] = process.versions.node.split('.').map(Number);
if (major < 20) {
  console.error(`The shop needs Node 20 or newer to begin with; this is ${process.version}.`);
  process.exit(1);
}

/**
 * Installs what package-lock.json asks for, if it has changed since. Answers the Node that the shop runs on, which
 * comes with it.
 */
export async function ready() {
  const node = join(root, 'node_modules/node/bin', process.platform === 'win32' ? 'node.exe' : 'node');
  if (!isInstalled() || !existsSync(node)) await install();
  if (existsSync(node)) return node;
  if (major >= 24) return process.execPath;
  throw new Failure(
    'npm was told to run no install scripts, so that Node 24 is missing. Install it yourself.',
  );
}

/** Something that people can mend: they are told so, without the place in the code. */
export class Failure extends Error {}

export function tell(error) {
  console.error(error instanceof Failure ? `\n${error.message}` : error);
  process.exitCode = 1;
}

/** npm writes its own list last of all, so one that is older belongs to another lock file or was never finished. */
function isInstalled() {
  const changed = file => statSync(join(root, file), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  return changed('node_modules/.package-lock.json') >= changed('package-lock.json');
}

async function install() {
  console.log('Installing what the shop is built with ...');
  const quiet = ['--no-audit', '--no-fund', '--loglevel=error'];
  // Whoever has no network is told so within seconds.
  const soon = ['--prefer-offline', '--fetch-retry-mintimeout=1000', '--fetch-retry-maxtimeout=5000'];
  const { code, output } = await npm(['ci', '--include=dev', ...quiet, ...soon]);
  if (code === 0) return;
  const offline = /ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ECONNRESET|ETIMEDOUT|ENETUNREACH/.test(output);
  throw new Failure(
    offline
      ? 'npm cannot reach its registry. This needs a network connection, until everything is installed.'
      : `npm could not install:\n${output}`,
  );
}

function npm(args) {
  // Under `npm start` this names the npm that is running, which need not be the one on the PATH.
  const itself = process.env.npm_execpath;
  const [command, first] = itself?.endsWith('.js') ? [process.execPath, [itself]] : ['npm', []];
  return new Promise((done, failed) => {
    const shell = process.platform === 'win32' && command === 'npm';
    const child = spawn(command, [...first, ...args], {
      cwd: root,
      shell,
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    let output = '';
    for (const stream of [child.stdout, child.stderr]) stream.on('data', text => (output += text));
    child.on('error', failed);
    child.on('close', code => done({ code, output }));
  });
}
