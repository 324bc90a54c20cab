import { inject, Service } from '@angular/core';
import { BACKEND_URL } from './backend-url.ts';
import { endpoints, type SearchKey } from '#domain/cloud/protocol';
import type { ServerFunctions } from '#domain/functions';
import { Connection } from './connection.ts';
import { Identity } from './identity.ts';
import { httpRequest } from './http-request.ts';

/** Some functions generate documents or call external services. */
const CALL_TIMEOUT_MS = 100_000;
const HTTP_TIMEOUT_MS = 20_000;

/** Calls backend functions by name. */
@Service()
export class Functions {
  private readonly connection = inject(Connection);
  private readonly identity = inject(Identity);
  private readonly backendUrl = inject(BACKEND_URL);

  call<Name extends keyof ServerFunctions>(
    name: Name,
    ...[argument]: Parameters<ServerFunctions[Name]>
  ): Promise<ReturnType<ServerFunctions[Name]>> {
    return this.connection.request({ do: 'call', name, argument }, CALL_TIMEOUT_MS);
  }

  /** Requested over HTTP with the identity token, which is empty for a guest. */
  async getSearchKey(): Promise<SearchKey> {
    const token = await this.identity.token();
    return httpRequest(this.backendUrl + endpoints.searchKey, token, HTTP_TIMEOUT_MS);
  }
}
