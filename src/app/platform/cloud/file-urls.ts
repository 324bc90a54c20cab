import { fromWire, toWire } from '#domain/cloud/values';

/**
 * Relative URLs of uploaded and demo files, also inside HTML. A shop without a public URL stores them. A phone app is not
 * loaded from the server, so it puts the server's address before them. The "/." keeps them apart from URLs that are stored
 * with an address, so that they are sent back as they were.
 */
const RELATIVE_FILE_URLS = /(?<=^|["'(])(?=\/(?:files|demo-pictures)\/)/g;

const fileOrigin = (backendUrl: string) => (backendUrl === location.origin ? '' : `${backendUrl}/.`);

export const resolveFileUrls = (text: string, backendUrl: string): string =>
  text.replace(RELATIVE_FILE_URLS, fileOrigin(backendUrl));

/** Parses the server's JSON. */
export const parseResponse = (text: string, backendUrl: string): unknown =>
  fromWire(JSON.parse(resolveFileUrls(text, backendUrl)));

/** Returns JSON for the server. */
export function stringifyRequest(body: object, backendUrl: string): string {
  const text = JSON.stringify(toWire(body));
  const origin = fileOrigin(backendUrl);
  return origin ? text.replaceAll(`${origin}/`, '/') : text;
}
