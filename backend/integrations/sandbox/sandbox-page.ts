import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { nativeAppOrigins } from '#backend/http/headers';
import { SafeHtml, markup } from '#backend/http/html';
import type { HttpResponse } from '#backend/http/route';

interface StandInPage {
  title: string;
  main: SafeHtml;
  script?: string;
}

/** A page that a stand-in shows in place of an outside service. It wears the built app's style sheet. */
export async function renderSandboxPage(
  { title, main, script = '' }: StandInPage,
  appFolder: string,
): Promise<HttpResponse> {
  const app = await readFile(join(appFolder, 'index.html'), 'utf8').catch(() => '');
  const sheet = /href="(styles[^"]*\.css)"/.exec(app)?.[1] ?? '';
  const page = markup`<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <title>${title}</title>
    <meta name="viewport" content="width=device-width, initial-scale=1">
    <link rel="icon" href="data:,">
    <link rel="stylesheet" href="/${sheet}">
    <style>${new SafeHtml(style)}</style>
  </head>
  <body>
    <header><h1>${title}</h1></header>
    <main>${main}</main>
    <script>${new SafeHtml(script)}</script>
  </body>
</html>`;
  const policy = [
    "default-src 'self'",
    "img-src 'self' data:",
    "style-src 'self' 'unsafe-inline'",
    `script-src 'sha256-${createHash('sha256').update(script).digest('base64')}'`,
    `frame-ancestors 'self' ${nativeAppOrigins.join(' ')}`,
  ];
  return {
    headers: {
      'Content-Type': 'text/html; charset=utf-8',
      'Cache-Control': 'no-store',
      'Content-Security-Policy': policy.join('; '),
    },
    body: page.text,
  };
}

const style = `
  /* The app's own page never scrolls; this one is an ordinary document. */
  body { position: static; height: auto; max-height: none; overflow: auto; background: var(--ground); font-family: var(--font); }
  html { height: auto; overflow: auto; }
  header { position: sticky; top: 0; z-index: 1; padding: var(--edge); background: var(--sheet); border-block-end: 1px solid var(--line); }
  h1, h2, p { margin: 0; }
  h1 { font-size: var(--text-l); font-weight: 700; }
  h2 { padding-block-start: var(--space-m); font-size: var(--text-m); font-weight: 700; }
  header h1, main { max-width: 560px; margin-inline: auto; }
  main, section { display: grid; gap: var(--space-m); }
  main { padding: var(--edge); }
  strong:empty { display: none; }
  .card { display: grid; gap: var(--space-s); padding: var(--space-m) var(--edge); border-radius: var(--radius-m); background: var(--sheet); box-shadow: var(--shadow); }
  .line { display: flex; flex-wrap: wrap; gap: var(--space-s); align-items: center; justify-content: space-between; }
  .quiet { color: var(--ink-soft); font-size: var(--text-s); overflow-wrap: anywhere; }
  .chip { padding: 4px 10px; border-radius: var(--radius-s); background: var(--info-soft); color: var(--info); font-size: var(--text-xs); font-weight: 700; }
  .choices { display: flex; flex-wrap: wrap; gap: var(--space-s); }
  input { min-height: var(--touch); width: 100%; padding-inline: var(--space-m); border: 1px solid var(--frame); border-radius: var(--radius-s); background: var(--sheet); color: var(--ink); font: inherit; }
  label { display: grid; gap: var(--space-xs); color: var(--ink-soft); font-size: var(--text-s); }
  button { min-height: var(--touch); padding-inline: var(--edge); border: 1px solid var(--line); border-radius: var(--radius-full); background: var(--sheet); color: var(--ink); font: inherit; font-size: var(--text-s); font-weight: 600; cursor: pointer; }
  button[aria-pressed='true'] { border-color: var(--ink); background: var(--ink); color: var(--sheet); }
  button.main { border: 0; border-radius: var(--radius-s); background: var(--brand-strong); color: var(--on-brand); font-size: var(--text-m); }
  button.person { display: flex; gap: var(--space-m); align-items: center; width: 100%; padding: var(--space-s) 0; border: 0; border-radius: 0; text-align: start; font-weight: 400; }
  button.person strong { display: block; font-size: var(--text-m); }
  .initial { display: grid; place-items: center; width: 40px; height: 40px; border-radius: var(--radius-full); background: var(--brand-soft); color: var(--brand-strong); font-weight: 700; }
`;
