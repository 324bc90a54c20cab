import { inject, Service } from '@angular/core';
import { endpoints, type StoredFile } from '#domain/cloud/protocol';
import { BACKEND_URL } from './backend-url.ts';
import { Identity } from './identity.ts';
import { webRequest } from './web-request.ts';

/** A picture of some megabytes over a poor network. */
const timeToUpload = 120_000;

@Service()
export class Files {
  private readonly identity = inject(Identity);
  private readonly address = inject(BACKEND_URL);

  /** Answers the address from which everybody who is given it can load the file. */
  async upload(path: string, dataUrl: string): Promise<string> {
    const place = this.address + endpoints.files + path.split('/').map(encodeURIComponent).join('/');
    const stored = await webRequest<StoredFile>(place, await this.identity.token(), timeToUpload, dataUrl);
    return stored.url;
  }
}
