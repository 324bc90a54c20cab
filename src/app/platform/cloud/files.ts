import { inject, Service } from '@angular/core';
import { endpoints, type StoredFile } from '#domain/cloud/protocol';
import { BACKEND_URL } from './backend-url.ts';
import { resolveFileUrls } from './file-urls.ts';
import { Identity } from './identity.ts';
import { httpRequest } from './http-request.ts';

/** Long enough for an image of several megabytes on a slow network. */
const UPLOAD_TIMEOUT_MS = 120_000;

@Service()
export class Files {
  private readonly identity = inject(Identity);
  private readonly backendUrl = inject(BACKEND_URL);

  /** Uploads a file and returns its download URL, which needs no authentication. */
  async upload(path: string, dataUrl: string): Promise<string> {
    const url = this.backendUrl + endpoints.files + path.split('/').map(encodeURIComponent).join('/');
    const stored = await httpRequest<StoredFile>(
      url,
      await this.identity.token(),
      UPLOAD_TIMEOUT_MS,
      dataUrl,
    );
    return resolveFileUrls(stored.url, this.backendUrl);
  }
}
