import { AwsClient } from 'aws4fetch';
import type { ObjectStore } from './object-store.ts';

export interface S3Config {
  /** The bucket's URL without a trailing slash: `https://bucket.host` or `https://host/bucket`. */
  bucketUrl: string;
  region: string;
  accessKeyId: string;
  secretAccessKey: string;
}

const REQUEST_TIMEOUT_MS = 20_000;
const MAX_CONCURRENT_DELETES = 10;

/** Stores objects in a bucket of an S3-compatible service. */
export class S3Store implements ObjectStore {
  private readonly bucketUrl: string;
  private readonly client: AwsClient;

  constructor({ bucketUrl, ...credentials }: S3Config) {
    this.bucketUrl = bucketUrl;
    // The client retries responses with status 429 or 5xx. A user is waiting, so its default of ten is too many.
    this.client = new AwsClient({ ...credentials, service: 's3', retries: 2 });
  }

  async put(key: string, content: Buffer): Promise<void> {
    await this.request('PUT', toUrlPath(key), content);
  }

  get(key: string): Promise<Buffer | undefined> {
    return this.request('GET', toUrlPath(key));
  }

  async remove(key: string): Promise<void> {
    await this.request('DELETE', toUrlPath(key));
    // A listing returns one page, so list again until it is complete. Without the slash, u1 would also match u10.
    for (let isTruncated = true; isTruncated;) {
      const listing = String(
        await this.request('GET', `?list-type=2&prefix=${encodeURIComponent(`${key}/`)}`),
      );
      const keys = [...listing.matchAll(/<Key>([^<]*)<\/Key>/g)].map(([, text]) => unescapeXml(text!));
      isTruncated = keys.length > 0 && listing.includes('<IsTruncated>true<');
      while (keys.length)
        await Promise.all(
          keys.splice(0, MAX_CONCURRENT_DELETES).map(key => this.request('DELETE', toUrlPath(key))),
        );
    }
  }

  /** Returns the response body, or undefined if the key does not exist. A missing bucket is an error. */
  private async request(method: string, resource: string, body?: Buffer): Promise<Buffer | undefined> {
    const response = await this.client.fetch(this.bucketUrl + resource, {
      method,
      body: body as Buffer<ArrayBuffer> | undefined,
      signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
    });
    const content = Buffer.from(await response.arrayBuffer());
    if (response.ok) return content;
    const code = /<Code>(\w+)<\/Code>/.exec(String(content))?.[1];
    if (code === 'NoSuchKey' && method !== 'PUT') return undefined;
    throw new Error(`The object store responded to ${method} with ${response.status} ${code ?? ''}`.trim());
  }
}

const toUrlPath = (key: string) => `/${key.split('/').map(encodeURIComponent).join('/')}`;

const xmlEntities: Readonly<Record<string, string>> = { amp: '&', apos: "'", gt: '>', lt: '<', quot: '"' };

const unescapeXml = (text: string) =>
  text.replaceAll(/&(#?)(\w+);/g, (entity, isNumeric: string, name: string) =>
    isNumeric ? String.fromCodePoint(Number(name.replace(/^x/, '0x'))) : (xmlEntities[name] ?? entity),
  );
