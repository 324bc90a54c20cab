import { inject, Service } from '@angular/core';
import { BACKEND_URL } from './backend-url.ts';
import { Connection } from './connection.ts';
import { Identity } from './identity.ts';
import { webRequest } from './web-request.ts';

/** Some make documents or ask other services. */
const timeToAnswer = 100_000;
const timeForPlainAnswer = 20_000;

/** What the backend does for the app, by name. */
@Service()
export class Functions {
  private readonly connection = inject(Connection);
  private readonly identity = inject(Identity);
  private readonly address = inject(BACKEND_URL);

  call<Answer>(name: string, argument?: unknown): Promise<Answer> {
    return this.connection.ask({ do: 'call', name, argument }, timeToAnswer);
  }

  /** Over plain HTTPS, with the identity token; a guest sends an empty one. */
  async get<Answer>(name: string): Promise<Answer> {
    const token = await this.identity.token();
    return webRequest(`${this.address}/${name}/`, token, timeForPlainAnswer);
  }
}
