import type { AddressInfo } from 'node:net';
import { createRpcHandler } from '#backend/api/rpc-handler';
import { startAdminEndpoint } from '#backend/cli/admin-endpoint';
import { StartupError } from '#backend/lib/startup-error';
import { appFolder, createContext, type BackendContext } from './context.ts';
import { seedDemoShop } from '#backend/demo/seed';
import { demoPictures } from '#backend/demo/pictures/route';
import { AccessControl } from '#backend/engine/access/access-control';
import { startWebSocketServer } from '#backend/api/websocket-server';
import { JobQueue } from '#backend/engine/store/job-queue';
import { openStore } from '#backend/engine/store/open-store';
import { rules } from '#backend/registry/rules';
import type { DocumentStore } from '#backend/engine/store/store';
import { fileRoutes } from '#backend/api/file-routes';
import { getSearchKey } from '#backend/modules/catalog/search-key.route';
import { ensureSearchIndex } from '#backend/services/search/indexer';
import { createHttpServer } from '#backend/http/http-server';
import type { Config } from './config.ts';
import { triggers } from '#backend/registry/triggers';
import { jobs } from '#backend/registry/jobs';
import { StaticFiles } from '#backend/http/static-files';

/** The whole shop, running. */
export interface RunningServer {
  backend: BackendContext;
  port: number;
  close(): Promise<void>;
}

/** The shop's records, with all that follows a change of them. */
export async function openShopStore(settings: RecordsSettings): Promise<DocumentStore> {
  const store = await openStore(settings, triggers);
  await ensureSearchIndex(store.database);
  if (settings.demoShop) await seedDemoShop(store, settings);
  return store;
}

type RecordsSettings = Pick<Config, 'dataDir' | 'databaseUrl' | 'publicUrl' | 'demoShop'>;

export async function startServer(settings: Config): Promise<RunningServer> {
  const store = await openShopStore(settings);
  const backend = await createContext(settings, store);
  const work = new JobQueue(store, jobs, backend);
  const routes = [...backend.sandboxRoutes, demoPictures, ...fileRoutes(backend), getSearchKey(backend)];
  const app = new StaticFiles(appFolder);
  const server = createHttpServer(routes, asked => app.serve(asked), settings.behindProxy);

  await new Promise<void>((opened, failed) => {
    server.once('error', failed);
    server.listen(settings.port, opened);
  }).catch(async error => {
    await store.close();
    throw error.code === 'EADDRINUSE' ? portInUse(settings.port) : error;
  });
  const endClients = startWebSocketServer(
    server,
    {
      store,
      access: new AccessControl(rules),
      callers: backend.callers,
      handleRpc: createRpcHandler(backend),
    },
    settings,
  );
  await work.start();
  const closeDoor = await startAdminEndpoint(settings.dataDir, store);

  return {
    backend,
    port: (server.address() as AddressInfo).port,
    async close() {
      endClients();
      closeDoor();
      const closed = new Promise(done => server.close(done));
      // Whoever is being answered gets a moment, but nobody keeps the shop open.
      setTimeout(() => server.closeAllConnections(), 1_000).unref();
      await Promise.all([closed, work.stop()]);
      await store.close();
    },
  };
}

const portInUse = (port: number) =>
  new StartupError(
    `Another program listens on port ${port}. End that one first, or choose another port (PORT).`,
  );
