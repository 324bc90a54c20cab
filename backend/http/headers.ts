import { createHash } from 'node:crypto';
import type { MiddlewareHandler } from 'hono';
import { cors } from 'hono/cors';

/** The origins from which the native apps' web views load the app and call the backend. */
export const nativeAppOrigins = ['https://localhost', 'capacitor://localhost', 'http://localhost'];

/** CORS for the native apps. No route uses cookies, so a cross-site request has no more rights than a guest. */
export const nativeAppCors = cors({
  origin: nativeAppOrigins,
  allowMethods: ['GET', 'POST'],
  allowHeaders: ['Authorization', 'Content-Type'],
  maxAge: 86_400,
});

export const securityHeaders: MiddlewareHandler = (c, next) => {
  c.header('X-Content-Type-Options', 'nosniff');
  c.header('Referrer-Policy', 'strict-origin-when-cross-origin');
  return next();
};

const sha256 = (text: string) => createHash('sha256').update(text).digest('base64');

/** Allows only the app's own scripts and the page's inline script, so that injected HTML cannot run code (XSS). */
export const contentSecurityPolicy = (page: string) => {
  const inlineScripts = [...page.matchAll(/<script>(.*?)<\/script>/gs)].map(
    ([, code]) => `'sha256-${sha256(code!)}'`,
  );
  return [...policy, ["script-src 'self'", ...inlineScripts].join(' ')].join('; ');
};

const policy = [
  "default-src 'self'",
  // Angular and Ionic insert style elements.
  "style-src 'self' 'unsafe-inline'",
  "font-src 'self' data:",
  // The hosts of images, map tiles, videos and the error log are shop settings.
  'img-src * data: blob:',
  'frame-src *',
  "connect-src 'self' https: wss: data: blob:",
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'self'",
  `frame-ancestors 'self' ${nativeAppOrigins.join(' ')}`,
];
