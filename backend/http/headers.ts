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

/**
 * Allows only the app's own scripts, so that injected HTML cannot run code (XSS). The hash is that of
 * `this.media='all'`, the inline handler with which the built page loads its style sheet.
 */
export const contentSecurityPolicy = [
  "default-src 'self'",
  // Angular and Ionic insert style elements.
  "style-src 'self' 'unsafe-inline'",
  "font-src 'self' data:",
  // The hosts of images, map tiles, videos and the error log are shop settings.
  'img-src * data: blob:',
  'frame-src *',
  "connect-src 'self' https: wss: data: blob:",
  "script-src 'self' 'unsafe-hashes' 'sha256-MhtPZXr7+LpJUY5qtMutB+qWfQtMaPccfe7QXtCcEYc='",
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'self'",
  `frame-ancestors 'self' ${nativeAppOrigins.join(' ')}`,
].join('; ');
