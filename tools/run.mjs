import { spawn } from 'node:child_process';
import { root } from './bootstrap.mjs';

const running = new Set();
let isStopping = false;

// Ctrl-C reaches the children directly, but a signal sent only to this process has to be forwarded.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, stopChildren);

// When npm is killed, its intermediate shell dies without signalling us, so watch for a new parent.
const parent = process.ppid;
if (process.env.npm_lifecycle_event)
  setInterval(() => process.ppid === parent || stopChildren(), 500).unref();

function stopChildren() {
  isStopping = true;
  for (const child of running) child.kill('SIGTERM');
  if (!running.size) process.exit(1);
}

/** Exits after a short delay, so that code awaiting the last child can clean up. */
function exitSoon() {
  process.exitCode ??= 1;
  setTimeout(() => process.exit(), 200);
}

/** Starts a child process in the project folder. It is stopped when this process stops. */
export function start(command, args, options = {}) {
  const child = spawn(command, args, { cwd: root, stdio: 'inherit', ...options });
  running.add(child);
  child.on('close', () => {
    running.delete(child);
    if (isStopping && !running.size) exitSoon();
  });
  return child;
}

/** Runs a command to its end. Returns whether it succeeded, and its combined output. */
export function run(command, args, options = {}) {
  return new Promise((resolve, reject) => {
    if (isStopping) return; // never resolves, so the caller does not continue
    const child = start(command, args, { stdio: ['ignore', 'pipe', 'pipe'], ...options });
    let output = '';
    for (const stream of [child.stdout, child.stderr]) stream?.on('data', text => (output += text));
    child.on('error', reject);
    child.on('close', code => resolve({ ok: code === 0, output }));
  });
}
