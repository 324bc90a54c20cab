import type { AddressInfo } from 'node:net';
import { createRpcHandler } from '#backend/api/rpc-handler';
import { startAdminEndpoint } from '#backend/cli/admin-endpoint';
import { ExpiringCache } from '#backend/lib/expiring-cache';
import { logger } from '#backend/lib/logger';
import { StartupError } from '#backend/lib/startup-error';
import { appFolder, createContext, type BackendContext } from './context.ts';
import { seedDemoShop } from '#backend/demo/seed';
import { seedDefaultVariants } from '#backend/modules/catalog/default-variants';
import { seedNewShop } from '#backend/modules/settings/seed-new-shop';
import { demoImageRoute } from '#backend/demo/images/route';
import { AccessControl } from '#backend/engine/access/access-control';
import { startWebSocketServer } from '#backend/api/websocket-server';
import { JobQueue } from '#backend/engine/store/job-queue';
import { openStore } from '#backend/engine/store/open-store';
import mobileApp from '../mobile/app.json' with { type: 'json' };
import { scheduleNightlyTasks } from '#backend/registry/nightly-tasks';
import { rules } from '#backend/registry/rules';
import type { DocumentStore } from '#backend/engine/store/store';
import { fileRoutes } from '#backend/api/file-routes';
import { firstVisitRoute } from '#backend/api/first-visit-route';
import { appLinkRoutes } from '#backend/api/app-link-routes';
import { shopImages } from '#backend/api/app-files';
import { appReleaseRoutes } from '#backend/api/app-release-routes';
import { healthRoute } from '#backend/api/health-route';
import { closedOutboxRoute } from '#backend/integrations/sandbox/outbox-page';
import { getSearchKey } from '#backend/modules/catalog/search-key.route';
import { agentPositionRoute } from '#backend/modules/delivery/agent-position.route';
import { payRoutes } from '#backend/modules/payments/attempts/pay.route';
import { ensureSearchIndex } from '#backend/services/search/indexer';
import { scheduleRateLimitCleanup } from '#backend/services/shared-rate-limiter';
import { createHttpServer } from '#backend/http/http-server';
import type { Config } from './config.ts';
import { triggers } from '#backend/registry/triggers';
import { jobs } from '#backend/registry/jobs';
import { staticFileRoutes } from '#backend/http/static-files';

/** Opening the page would otherwise read the database each time. */
const NAME_TTL_MS = 10_000;

export interface RunningServer {
  backend: BackendContext;
  port: number;
  close(): Promise<void>;
}

/** Opens the document store with its triggers and search index, and seeds the demo data if configured. */
export async function openShopStore(config: StoreConfig): Promise<DocumentStore> {
  const store = await openStore(config, triggers);
  await ensureSearchIndex(store.database);
  if (config.demoShop) await seedDemoShop(store, config);
  return store;
}

/** Where the records are, without the password. */
function describeDatabase({ dataDir, databaseUrl }: StoreConfig): string {
  if (!databaseUrl) return dataDir;
  if (!URL.canParse(databaseUrl)) return 'the database of DATABASE_URL';
  const { host, pathname } = new URL(databaseUrl);
  return `the database ${pathname.slice(1)} on ${host || 'this machine'}`;
}

type StoreConfig = Pick<Config, 'dataDir' | 'databaseUrl' | 'publicUrl' | 'demoShop'>;

export async function startServer(config: Config): Promise<RunningServer> {
  const store = await openShopStore(config);
  await seedNewShop(store);
  await seedDefaultVariants(store);
  const backend = await createContext(config, store);
  const jobQueue = new JobQueue(store, jobs, backend);
  const access = new AccessControl(rules);
  const routes = [
    ...(config.behindProxy ? [closedOutboxRoute] : []),
    ...backend.sandboxRoutes,
    demoImageRoute(store),
    fileRoutes(backend),
    firstVisitRoute(store, access),
    appLinkRoutes(mobileApp),
    appReleaseRoutes(appFolder, backend.publicUrl),
    healthRoute({ database: store.database, appFolder }),
    getSearchKey(backend),
    payRoutes(backend),
    agentPositionRoute(backend),
  ];
  const server = createHttpServer([...routes, appRoutes(backend)], config);

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    // In sandbox mode anyone who can reach the server can create accounts without a phone.
    server.listen(config.port, config.host ?? (backend.isSandbox ? '127.0.0.1' : undefined), resolve);
  }).catch(async (error: NodeJS.ErrnoException) => {
    await store.close();
    throw new StartupError(explainFailedListen(config, error));
  });
  const closeWebSockets = startWebSocketServer(
    server,
    {
      store,
      access,
      callers: backend.callers,
      sessions: backend.auth.sessions,
      tokens: backend.tokens,
      handleRpc: createRpcHandler(backend),
    },
    config,
  );
  await jobQueue.start();
  const stopRateLimitCleanup = scheduleRateLimitCleanup(store);
  const stopNightlyTasks = scheduleNightlyTasks(backend);
  const closeAdminEndpoint = await startAdminEndpoint(config.dataDir, store);
  // Comes last, because a start that fails names another reason.
  if (!(await store.list('users', { limit: 1 })).length)
    logger.info(
      `Nobody has signed up in ${describeDatabase(config)} yet. If your shop has customers already, check DATA_DIR and DATABASE_URL.`,
    );

  return {
    backend,
    port: (server.address() as AddressInfo).port,
    async close() {
      closeWebSockets();
      closeAdminEndpoint();
      stopRateLimitCleanup();
      stopNightlyTasks();
      const closed = new Promise(resolve => server.close(resolve));
      // Give in-flight requests a second to finish, but do not let them delay the shutdown further.
      setTimeout(() => server.closeAllConnections(), 1_000).unref();
      await Promise.all([closed, jobQueue.stop()]);
      await store.close();
    },
  };
}

/** Serves the app with the shop's own images, and with its name as the page's title. */
function appRoutes(backend: BackendContext) {
  const names = new ExpiringCache<string>(1, NAME_TTL_MS);
  const readName = () =>
    backend.environment().then(
      ({ storeName }) => storeName,
      () => mobileApp.name, // the page also opens while the database does not answer
    );
  return staticFileRoutes({
    folder: appFolder,
    replacements: shopImages,
    title: () => names.get('', readName),
  });
}

function explainFailedListen({ port, host }: Config, { code, message }: NodeJS.ErrnoException): string {
  if (code === 'EADDRINUSE')
    return `Port ${port} is already in use. Stop the other program, or set PORT to a different port.`;
  if (code === 'EACCES')
    return `PORT: this user may not listen on port ${port}. Ports from 1024 are open to all.`;
  return `HOST: the shop cannot listen on ${host ?? 'any address'} (${message})`;
}
