import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Hono } from 'hono';
import { html } from 'hono/html';
import { expect, it, onTestFinished } from 'vitest';
import { renderStandalonePage } from './standalone-page.ts';

it.each([
  ['of the build', '<link rel="stylesheet" href="styles-DXPE2OEN.css">', '/styles-DXPE2OEN.css'],
  ['of the development server, if nothing has been built', '', '/styles.css'],
])('uses the style sheet %s', async (_, builtPage, styleSheet) => {
  const appFolder = mkdtempSync(join(tmpdir(), 'velmora-app-'));
  onTestFinished(() => rmSync(appFolder, { recursive: true }));
  if (builtPage) writeFileSync(join(appFolder, 'index.html'), builtPage);
  const page = {
    title: 'Outbox',
    main: html`
      Nothing yet
    `,
  };
  const routes = new Hono().get('/', c => renderStandalonePage(c, page, appFolder));
  expect(await (await routes.request('/')).text()).toContain(`<link rel="stylesheet" href="${styleSheet}">`);
});
