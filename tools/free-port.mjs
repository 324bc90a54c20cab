import { randomInt } from 'node:crypto';
import { createServer } from 'node:net';

/**
 * Returns a port for a server that is about to start. It is below the range from which the system assigns ports to all
 * other sockets, because one of those could take it first.
 */
export function freePort() {
  const port = randomInt(11_000, 32_000);
  return new Promise((resolve, reject) => {
    const probe = createServer().on('error', error =>
      error.code === 'EADDRINUSE' ? resolve(freePort()) : reject(error),
    );
    probe.listen(port, () => probe.close(() => resolve(port)));
  });
}
