// Runs on the system's Node before anything is installed: built-in modules only, and no TypeScript.
import { spawn } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));

const [major] = process.versions.node.split('.').map(Number);
if (major < 20) {
  console.error(`Node 20 or newer is required; this is ${process.version}.`);
  process.exit(1);
}

/** Installs the dependencies if package-lock.json has changed. Returns the path of the bundled Node 24. */
export async function ensureInstalled() {
  const node = join(root, 'node_modules/node/bin', process.platform === 'win32' ? 'node.exe' : 'node');
  if (!isInstalled() || !existsSync(node)) await install();
  if (existsSync(node)) return node;
  if (major >= 24) return process.execPath;
  throw new ToolError(
    'Node 24 is missing because npm install scripts are disabled. Enable them, or install Node 24.',
  );
}

/** The variables of a server that fills a new database with the demo, unless text messages reach real customers. */
export const serverEnvironment = () => ({
  ...(!process.env.TEXT_MESSAGES_URL?.trim() && { DEMO_SHOP: 'yes' }),
  ...process.env,
});

/** An error that the user can fix. It is printed without a stack trace. */
export class ToolError extends Error {}

export function reportError(error) {
  console.error(error instanceof ToolError ? `\n${error.message}` : error);
  process.exitCode = 1;
}

/** npm writes its hidden lock file last, so an older one means an outdated or unfinished installation. */
function isInstalled() {
  const changed = file => statSync(join(root, file), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  return changed('node_modules/.package-lock.json') >= changed('package-lock.json');
}

/** Installs what the package-lock.json of a folder lists. */
export async function install(folder = root) {
  console.log('Installing dependencies ...');
  const quiet = ['--no-audit', '--no-fund', '--loglevel=error'];
  // Short retry timeouts, to fail within seconds when offline.
  const failFast = ['--prefer-offline', '--fetch-retry-mintimeout=1000', '--fetch-retry-maxtimeout=5000'];
  const { code, output } = await npm(['ci', '--include=dev', ...quiet, ...failFast], folder);
  if (code === 0) return;
  const offline = /ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ECONNRESET|ETIMEDOUT|ENETUNREACH/.test(output);
  throw new ToolError(
    offline
      ? 'npm cannot reach its registry. The first installation needs a network connection.'
      : `npm could not install:\n${output}`,
  );
}

function npm(args, cwd) {
  // Under `npm start` this is the running npm, which may differ from the one on the PATH.
  const npmPath = process.env.npm_execpath;
  const [command, first] = npmPath?.endsWith('.js') ? [process.execPath, [npmPath]] : ['npm', []];
  return new Promise((resolve, reject) => {
    const shell = process.platform === 'win32' && command === 'npm';
    const child = spawn(command, [...first, ...args], {
      cwd,
      shell,
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    let output = '';
    for (const stream of [child.stdout, child.stderr]) stream.on('data', text => (output += text));
    child.on('error', reject);
    child.on('close', code => resolve({ code, output }));
  });
}
