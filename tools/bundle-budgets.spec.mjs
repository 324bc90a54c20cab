import { randomBytes } from 'node:crypto';
import { expect, it } from 'vitest';
import { checkBundleBudgets } from './bundle-budgets.mjs';

const routes = 'src/app/root/routes';
const [cart, wallet] = ['src/app/pages/user/cart.page.ts', 'src/app/pages/user/wallet.page.ts'];
const deliveries = 'src/app/pages/agent/deliveries.page.ts';
const [main, helper, library] = ['src/main.ts', 'src/app/helper.ts', 'node_modules/maps/index.js'];

/** Checks a small app in which every source file is a chunk of its own. */
function check({ sizes = {}, imports = {}, preloads = [cart] }) {
  const lazy = {
    [`${routes}/shopper.routes.ts`]: [cart, wallet],
    [`${routes}/agent.routes.ts`]: [deliveries],
    [`${routes}/shopping-path.ts`]: preloads,
  };
  const stats = { inputs: {}, outputs: {} };
  for (const file of [main, cart, wallet, deliveries, helper, library, ...Object.keys(lazy)]) {
    const edges = [
      ...(imports[file] ?? []).map(path => ({ path, kind: 'import-statement' })),
      ...(lazy[file] ?? []).map(path => ({ path, kind: 'dynamic-import' })),
    ];
    const bytes = sizes[file] ?? 100;
    stats.inputs[file] = { imports: edges };
    stats.outputs[file] = { bytes, imports: edges, inputs: { [file]: { bytesInOutput: bytes } } };
  }
  const { warnings, errors } = checkBundleBudgets(stats, chunk => randomBytes(stats.outputs[chunk].bytes));
  return [...warnings.map(text => `warning: ${text}`), ...errors.map(text => `error: ${text}`)];
}

it('accepts a large library on a page that is not preloaded', () => {
  expect(check({ sizes: { [library]: 300_000 }, imports: { [wallet]: [library] } })).toEqual([]);
});

it.each([
  ['warning: The initial bundle is 1500 kB', { sizes: { [main]: 1_500_000 } }],
  [
    'error: The initial bundle is 1600 kB',
    { sizes: { [library]: 1_600_000 }, imports: { [main]: [library] } },
  ],
  [`error: ${deliveries} is 61 kB`, { sizes: { [deliveries]: 61_000 } }],
  ['error: A shopper preloads 260 kB', { sizes: { [library]: 260_000 }, imports: { [cart]: [library] } }],
  [
    `staff code: ${wallet} > ${helper} > ${deliveries}`,
    { imports: { [wallet]: [helper], [helper]: [deliveries] } },
  ],
  [`staff code: ${routes}/shopping-path.ts > ${deliveries}`, { preloads: [deliveries] }],
])('reports "%s"', (message, app) => {
  expect(check(app)).toEqual([expect.stringContaining(message)]);
});
