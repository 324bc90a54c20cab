import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Context } from 'hono';
import { html, raw } from 'hono/html';
import { nativeAppOrigins } from './headers.ts';

/** Markup from the `html` template tag, which escapes interpolated values. */
export type Html = ReturnType<typeof html>;

interface StandalonePage {
  title: string;
  main: Html;
  script?: string;
  /** False for a page in a frame that has its own title. */
  hasHeader?: boolean;
  /** The origins of a payment gateway's scripts. Such a page may also load from and connect to any bank. */
  gatewayScripts?: readonly string[];
}

/** Renders a page outside the app, such as a checkout or a fake service's page, styled with the built app's style sheet. */
export async function renderStandalonePage(
  c: Context,
  { title, main, script = '', hasHeader = true, gatewayScripts }: StandalonePage,
  appFolder: string,
): Promise<Response> {
  const indexHtml = await readFile(join(appFolder, 'index.html'), 'utf8').catch(() => '');
  // Without a build, the development server has the style sheet.
  const styleSheet = /href="(styles[^"]*\.css)"/.exec(indexHtml)?.[1] ?? 'styles.css';
  // Formatting would add whitespace to the script element, which must match its hash in the policy below.
  // prettier-ignore
  const page = html`<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <title>${title}</title>
    <meta name="viewport" content="width=device-width, initial-scale=1">
    <link rel="icon" href="data:,">
    <link rel="stylesheet" href="/${styleSheet}">
    <style>${raw(style)}</style>
  </head>
  <body>
    ${hasHeader ? html`<header><h1>${title}</h1></header>` : ''}
    <main>${main}</main>
    <script>${raw(script)}</script>
  </body>
</html>`;
  const scriptHash = `'sha256-${createHash('sha256').update(script).digest('base64')}'`;
  const policy = [
    ...(gatewayScripts
      ? ["object-src 'none'", "base-uri 'none'"]
      : ["default-src 'self'", "img-src 'self' data:", "style-src 'self' 'unsafe-inline'"]),
    ['script-src', scriptHash, ...(gatewayScripts ?? [])].join(' '),
    `frame-ancestors 'self' ${nativeAppOrigins.join(' ')}`,
  ];
  return c.html(page, 200, { 'Cache-Control': 'no-store', 'Content-Security-Policy': policy.join('; ') });
}

const style = `
  /* The app's style sheet disables body scrolling; this page is an ordinary scrolling document. */
  body { position: static; height: auto; max-height: none; overflow: auto; background: var(--color-background); font-family: var(--font); }
  html { height: auto; overflow: auto; }
  header { position: sticky; top: 0; z-index: 1; padding: var(--page-margin); background: var(--color-surface); border-block-end: 1px solid var(--color-divider); }
  h1, h2, p { margin: 0; }
  h1 { font-size: var(--text-l); font-weight: 700; }
  h2 { padding-block-start: var(--space-m); font-size: var(--text-m); font-weight: 700; }
  header h1, main { max-width: 560px; margin-inline: auto; }
  main, section, .stack { display: grid; gap: var(--space-m); }
  main { padding: var(--page-margin); }
  .error { color: var(--bad); font-size: var(--text-s); }
  button:disabled { opacity: 0.5; cursor: default; }
  strong:empty, .error:empty { display: none; }
  .card { display: grid; gap: var(--space-s); padding: var(--space-m) var(--page-margin); border-radius: var(--radius-m); background: var(--color-surface); box-shadow: var(--shadow); }
  .line { display: flex; flex-wrap: wrap; gap: var(--space-s); align-items: center; justify-content: space-between; }
  .quiet { color: var(--color-text-secondary); font-size: var(--text-s); overflow-wrap: anywhere; }
  .chip { padding: 4px 10px; border-radius: var(--radius-s); background: var(--info-soft); color: var(--info); font-size: var(--text-xs); font-weight: 700; }
  .choices { display: flex; flex-wrap: wrap; gap: var(--space-s); }
  .choices.equal > * { flex: 1; }
  .amount { font-size: 2rem; font-weight: 700; }
  input { min-height: var(--touch-target); width: 100%; padding-inline: var(--space-m); border: 1px solid var(--color-outline); border-radius: var(--radius-s); background: var(--color-surface); color: var(--color-text); font: inherit; }
  label { display: grid; gap: var(--space-xs); color: var(--color-text-secondary); font-size: var(--text-s); }
  button { min-height: var(--touch-target); padding-inline: var(--page-margin); border: 1px solid var(--color-divider); border-radius: var(--radius-full); background: var(--color-surface); color: var(--color-text); font: inherit; font-size: var(--text-s); font-weight: 600; cursor: pointer; }
  button[aria-pressed='true'] { border-color: var(--color-text); background: var(--color-text); color: var(--color-surface); }
  button.main { border: 0; border-radius: var(--radius-s); background: var(--brand-strong); color: var(--on-brand); font-size: var(--text-m); }
  button.person { display: flex; gap: var(--space-m); align-items: center; width: 100%; padding: var(--space-s) 0; border: 0; border-radius: 0; text-align: start; font-weight: 400; }
  button.person strong { display: block; font-size: var(--text-m); }
  .initial { display: grid; place-items: center; width: 40px; height: 40px; border-radius: var(--radius-full); background: var(--brand-soft); color: var(--brand-strong); font-weight: 700; }
`;
