import { mkdtempSync, rmSync } from 'node:fs';
import type { Server } from 'node:http';
import { createRequire } from 'node:module';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterTestFile } from '#backend/engine/testing/after-test-file';
import type { S3Config } from '#backend/integrations/object-store/s3-store';

/** The package has no type declarations. */
const S3rver = createRequire(import.meta.url)('@20minutes/s3rver') as new (options: object) => {
  httpServer: Server;
  run(): Promise<AddressInfo>;
};

/** Starts a local S3 server with an empty bucket. It stops after the test file, or when `stop` is called. */
export async function startS3Server(): Promise<{ config: S3Config; stop(): void }> {
  const directory = mkdtempSync(join(tmpdir(), 'shop-s3-'));
  const server = new S3rver({
    address: '127.0.0.1',
    port: 0,
    silent: true,
    directory,
    configureBuckets: [{ name: 'shop' }],
  });
  const { port } = await server.run();
  const stop = () => server.httpServer.close().closeAllConnections();
  afterTestFile(() => {
    stop();
    rmSync(directory, { recursive: true, force: true });
  });
  const credentials = { region: 'us-east-1', accessKeyId: 'S3RVER', secretAccessKey: 'S3RVER' };
  return { config: { bucketUrl: `http://127.0.0.1:${port}/shop`, ...credentials }, stop };
}
