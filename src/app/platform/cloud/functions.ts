import { inject, Service } from '@angular/core';
import { BACKEND_URL } from './backend-url.ts';
import type { ApiError } from '#domain/cloud/api-error';
import { endpoints, INVALID_ARGUMENT, type SearchKey } from '#domain/cloud/protocol';
import type { ServerFunctions } from '#domain/functions';
import { ReplacedBuild } from '../navigation/replaced-build.ts';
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
  private readonly replacedBuild = inject(ReplacedBuild);

  call<Name extends keyof ServerFunctions>(
    name: Name,
    ...[argument]: Parameters<ServerFunctions[Name]>
  ): Promise<ReturnType<ServerFunctions[Name]>> {
    const response = this.connection.request<ReturnType<ServerFunctions[Name]>>(
      { do: 'call', name, argument },
      CALL_TIMEOUT_MS,
    );
    response.catch((error: ApiError) => {
      // The server may have a new build, in which the function takes another argument.
      if (error.message.startsWith(INVALID_ARGUMENT)) void this.replacedBuild.offerReloadIfNeeded(error);
    });
    return response;
  }

  /** Requested over HTTP with the identity token, which is empty for a guest. */
  async getSearchKey(): Promise<SearchKey> {
    const token = await this.identity.token();
    return httpRequest(this.backendUrl + endpoints.searchKey, token, HTTP_TIMEOUT_MS);
  }
}
