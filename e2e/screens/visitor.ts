import { readFileSync } from 'node:fs';
import type { Locator, Page } from 'playwright-core';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { BackendProcess } from '#testing/backend-process';

/** The app's language during the visits, for example `SCREEN_LANGUAGE=ar`. */
export const language = process.env['SCREEN_LANGUAGE'] ?? 'en';

type Labels = Record<string, Record<string, string> | undefined>;
const labels = JSON.parse(readFileSync(`src/assets/i18n/${language}.json`, 'utf8')) as Labels;

export function label(key: string): string {
  const [section, name] = key.split('.');
  const text = labels[section!]?.[name!];
  if (!text) throw new Error(`There is no label ${key}`);
  return text;
}

/** The steps that lead to a screen. Controls are named by label key, so that the steps work in every language. */
export class Visitor {
  readonly page: Page;
  readonly backend: BackendProcess;
  private readonly undoSteps: (() => Promise<unknown>)[] = [];

  constructor(page: Page, backend: BackendProcess) {
    this.page = page;
    this.backend = backend;
  }

  /** Starts the app at a route, with the navigation state that the previous page would have passed. */
  async open(path: string, state: object = {}): Promise<void> {
    await this.page.goto('/health');
    await this.page.evaluate(`history.replaceState(${JSON.stringify(state)}, '', '/${path}')`);
    await this.page.reload();
    await this.page.locator('#splash').waitFor({ state: 'detached' });
  }

  /** Taps the control that has this label as its text or as its accessible name. `within` is a selector. */
  async tap(key: string, within = 'body'): Promise<void> {
    const area = this.page.locator(within);
    const text = label(key);
    await this.click(
      area.getByRole('button', { name: text }).or(area.locator('ion-item', { hasText: text })),
    );
  }

  openTab(key: string): Promise<void> {
    return this.click(this.page.locator('ion-segment-button', { hasText: label(key) }));
  }

  async click(target: Locator | string): Promise<void> {
    const locator = typeof target === 'string' ? this.page.locator(target) : target;
    await locator.filter({ visible: true }).last().click();
  }

  /** Returns the first document of the collection that matches. */
  async find<T extends object>(
    collection: string,
    matches: (document: WithId<T>) => unknown = () => true,
  ): Promise<WithId<T>> {
    const documents = Object.entries(await this.backend.list<T>(collection));
    const found = documents.map(([id, data]) => ({ ...data, id })).find(matches);
    if (!found) throw new Error(`The demo shop has no such document in ${collection}`);
    return found;
  }

  /** Opens a page that shows an order, with the first order that matches. */
  async openOrder(path: string, matches: (order: WithId<Order>) => unknown): Promise<void> {
    const { orderId } = await this.find('orders', matches);
    await this.open(path, { orderId });
  }

  /** Changes fields of a document until the end of the visit. */
  async change(path: string, fields: object): Promise<void> {
    const separator = path.lastIndexOf('/');
    const before = (await this.backend.list<object>(path.slice(0, separator)))[path.slice(separator + 1)];
    this.afterVisit(() => (before ? this.backend.put(path, before) : this.backend.delete(path)));
    await this.backend.put(path, { ...before, ...fields });
  }

  afterVisit(undo: () => Promise<unknown>): void {
    this.undoSteps.unshift(undo);
  }

  async finish(): Promise<void> {
    await this.page.goto('/health');
    for (const undo of this.undoSteps) await undo();
  }
}
