import type { IncomingMessage, OutgoingHttpHeaders } from 'node:http';

/** The app in its phone shells is loaded from these, and asks the backend from there. */
export const nativeAppOrigins = ['https://localhost', 'capacitor://localhost', 'http://localhost'];

/** Nothing here hangs on cookies, so that another site could only ask what everybody may. */
export function corsHeaders({ headers: { origin } }: IncomingMessage): OutgoingHttpHeaders {
  if (!origin || !nativeAppOrigins.includes(origin)) return {};
  return {
    'Access-Control-Allow-Origin': origin,
    'Access-Control-Allow-Methods': 'GET, POST',
    'Access-Control-Allow-Headers': 'Authorization, Content-Type',
    'Access-Control-Max-Age': '86400',
  };
}

export const defaultHeaders: OutgoingHttpHeaders = {
  Vary: 'Accept-Encoding, Origin',
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'strict-origin-when-cross-origin',
};

/**
 * Scripts come from the shop itself, so that a text which slipped through as HTML stays without effect. The hash is
 * that of `this.media='all'`, with which the built page loads its style sheet.
 */
export const contentSecurityPolicy = [
  "script-src 'self' 'unsafe-hashes' 'sha256-MhtPZXr7+LpJUY5qtMutB+qWfQtMaPccfe7QXtCcEYc='",
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'self'",
  `frame-ancestors 'self' ${nativeAppOrigins.join(' ')}`,
].join('; ');
