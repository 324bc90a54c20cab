import { once } from 'node:events';
import { connect, createServer, type AddressInfo } from 'node:net';
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads';

/**
 * Starts a TCP proxy that adds `delayMs` to every round trip to the server at `url`, and returns the URL to use instead.
 * It runs in its own thread, so that the benchmark's load does not delay its timers.
 */
export async function startDelayingProxy(url: string, delayMs: number) {
  const { hostname, port } = new URL(url);
  const worker = new Worker(import.meta.filename, { workerData: { hostname, port, delayMs } });
  const [proxyPort] = (await once(worker, 'message')) as [number];
  const proxyUrl = new URL(url);
  proxyUrl.host = `127.0.0.1:${proxyPort}`;
  return { url: proxyUrl.href, close: () => worker.terminate() };
}

if (!isMainThread) {
  const { hostname, port, delayMs } = workerData as { hostname: string; port: string; delayMs: number };
  const server = createServer({ noDelay: true }, client => {
    const upstream = connect({ host: hostname, port: Number(port || 5432), noDelay: true });
    client.pipe(upstream);
    upstream.on('data', data => setTimeout(() => client.write(data), delayMs));
    for (const socket of [client, upstream])
      socket.on('error', () => {}).on('close', () => [client, upstream].forEach(side => side.destroy()));
  });
  server.listen(0, '127.0.0.1', () => parentPort!.postMessage((server.address() as AddressInfo).port));
}
