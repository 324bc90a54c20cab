import { spawn } from 'node:child_process';
import { root } from './bootstrap.mjs';

const running = new Set();
let isEnding = false;

// Ctrl-C reaches a child by itself; a signal sent to this process alone does not.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, end);

// npm ends the shell between us when it is ended itself, and that tells nobody.
const parent = process.ppid;
if (process.env.npm_lifecycle_event) setInterval(() => process.ppid === parent || end(), 500).unref();

function end() {
  isEnding = true;
  for (const child of running) child.kill('SIGTERM');
  if (!running.size) process.exit(1);
}

/** Whoever waits for the last child first clears up after it. */
function leave() {
  process.exitCode ??= 1;
  setTimeout(() => process.exit(), 200);
}

/** Starts a program in the project's folder that ends together with this one. */
export function start(command, args, options = {}) {
  const child = spawn(command, args, { cwd: root, stdio: 'inherit', ...options });
  running.add(child);
  child.on('close', () => {
    running.delete(child);
    if (isEnding && !running.size) leave();
  });
  return child;
}

/** Answers how it ended and everything that it said. */
export function run(command, args, options = {}) {
  return new Promise((done, failed) => {
    if (isEnding) return; // and so nobody goes on
    const child = start(command, args, { stdio: ['ignore', 'pipe', 'pipe'], ...options });
    let output = '';
    for (const stream of [child.stdout, child.stderr]) stream?.on('data', text => (output += text));
    child.on('error', failed);
    child.on('close', code => done({ ok: code === 0, output }));
  });
}
