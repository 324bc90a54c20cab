import { fromWire } from '#domain/cloud/values';

/** Relative URLs of uploaded and demo files, also inside HTML. A shop without a public URL stores them. */
const RELATIVE_FILE_URLS = /(?<=["'(])\/(?=(?:files|demo-pictures)\/)/g;

/** Parses the server's JSON. A phone app is not loaded from the server, so relative URLs of files get its address. */
export function parseResponse(text: string, backendUrl: string): unknown {
  const isSameOrigin = backendUrl === location.origin;
  return fromWire(JSON.parse(isSameOrigin ? text : text.replace(RELATIVE_FILE_URLS, `${backendUrl}/`)));
}
