import type { Provider, Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { builtInEnvironment, type EnvironmentConfig } from '#domain/config/environment';
import { Bus, type Handler, type Outcome, type Topic } from '#app/bus/bus';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Connection } from '#app/platform/cloud/connection';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { ConfigService } from '#app/platform/config/config.service';
import { NavController } from '#app/platform/ionic';
import type { LabelOrText } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import type { StoredValues } from '#app/platform/storage/stored-values';
import { Dialogs } from '#app/services/dialogs/dialogs';

export interface ScreenOptions {
  /** Overrides of the environment configuration. */
  environment?: Partial<EnvironmentConfig>;
  /** Initial contents of the local store. */
  stored?: Partial<StoredValues>;
  /** Component inputs, such as a modal's props. */
  inputs?: Record<string, unknown>;
  /** Navigation state from the previous page. */
  state?: object;
  /** Additional providers, such as fakes of services that are called directly instead of over the bus. */
  providers?: Provider[];
}

/** Each label resolves to its own key: `SHARED.ok` is "ok". */
const texts = new Proxy({}, { get: (_, key) => key });
const labels = new Proxy({}, { get: () => texts });
const keyOrText = (label: LabelOrText) => (typeof label === 'string' ? label : label.text);

const neverResolves = () => new Promise<never>(() => {});
const idleSubscription = () => ({ stop: () => {} });

/** Requests never settle, so services that call the backend directly cannot fail after the test has ended. */
const pendingDocuments: Partial<Record<keyof Documents, () => unknown>> = {
  read: neverResolves,
  readFields: neverResolves,
  list: neverResolves,
  watch: idleSubscription,
  watchWithFirstResult: () => ({ ...idleSubscription(), firstResult: neverResolves() }),
  watchOne: idleSubscription,
  newId: () => 'new',
  add: neverResolves,
  set: neverResolves,
  merge: neverResolves,
  update: neverResolves,
  delete: neverResolves,
  batch: neverResolves,
};

/** A connection that never answers. A real one would report the app as offline, because these tests have no server. */
const idleConnection: Partial<Connection> = { isOpen: true, listen: () => {}, request: neverResolves };

class SpyBus extends Bus {
  readonly published = vi.fn<(topic: Topic, ...content: unknown[]) => void>();
  private readonly answered = new Set<Topic>();
  /** The requests that wait for their answer. */
  private readonly pending = new Map<Topic, (() => void)[]>();

  override publish<T extends Topic>(topic: T, ...args: Topics[T]): void {
    // Published by the answer to a request, not by the screen.
    if (topic !== 'requestFailed') this.published(topic, ...args);
    super.publish(topic, ...args);
  }

  /** Stays pending until the test registers an answer. */
  override async request<T extends Topic>(topic: T, ...args: Topics[T]): Promise<Outcome<T>> {
    this.published(topic, ...args);
    if (!this.answered.has(topic))
      await new Promise<void>(resolve =>
        this.pending.set(topic, [...(this.pending.get(topic) ?? []), resolve]),
      );
    return super.request(topic, ...args);
  }

  sendPending(topic: Topic): void {
    this.answered.add(topic);
    for (const send of this.pending.get(topic) ?? []) send();
  }

  emit<T extends Topic>(topic: T, ...args: Topics[T]): void {
    super.publish(topic, ...args);
  }
}

/**
 * Renders a page or component and returns helpers to inspect and operate it. The test plays the role of the
 * services: it emits their topics, `await screen.emit('user:publishUserInfo', asha)`, and answers requests,
 * `screen.answer('offer:saveOffer', () => {})`.
 */
export async function openScreen(screen: Type<unknown>, options: ScreenOptions = {}) {
  const { environment, stored = {}, inputs = {}, state, providers = [] } = options;
  const navigation = { navigateForward: vi.fn(), navigateRoot: vi.fn(), navigateBack: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      { provide: Bus, useFactory: () => new SpyBus() },
      { provide: ConfigService, useValue: { environment: { ...builtInEnvironment, ...environment } } },
      {
        provide: LabelService,
        useValue: { labels, get: keyOrText, intializeSubscriptions: async () => undefined },
      },
      { provide: NavController, useValue: navigation },
      { provide: Connection, useValue: idleConnection },
      { provide: Documents, useValue: pendingDocuments },
      { provide: Functions, useValue: { call: neverResolves, get: neverResolves } },
      ...providers,
    ],
  });
  localStorage.clear();
  for (const [key, value] of Object.entries(stored))
    localStorage.setItem(`CapacitorStorage.${key}`, JSON.stringify(value));
  vi.spyOn(TestBed.inject(Router), 'currentNavigation').mockReturnValue({ extras: { state } } as never);

  const bus = TestBed.inject(Bus) as SpyBus;
  const services = TestBed.runInInjectionContext(() => serviceBus('test-service'));
  const dialogs = TestBed.inject(Dialogs);
  const notified = vi.fn<(message: string) => Promise<void>>().mockResolvedValue();
  vi.spyOn(dialogs, 'presentAlert').mockImplementation(message => notified(message));
  vi.spyOn(dialogs, 'presentToast').mockImplementation(message => notified(message));
  vi.spyOn(dialogs, 'presentLoading').mockResolvedValue();

  const fixture = TestBed.createComponent(screen);
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  const page: HTMLElement = fixture.nativeElement;
  const find = <E extends HTMLElement>(selector: string) => page.querySelector<E>(selector)!;
  const settled = async () => {
    await new Promise(resolve => setTimeout(resolve));
    await fixture.whenStable();
  };
  for (const hook of ['ionViewWillEnter', 'ionViewDidEnter'])
    await (fixture.componentInstance as Record<string, (() => unknown) | undefined>)[hook]?.();
  await settled();

  return {
    ...navigation,
    page,
    find,
    settled,
    /** Spy called with the text of each alert and toast. */
    notified,
    /** Spy called with each topic that the component publishes, and its arguments. */
    published: bus.published,
    async emit<T extends Topic>(topic: T, ...args: Topics[T]) {
      bus.emit(topic, ...args);
      await settled();
    },
    /** Handles a request as its service would, even one that was sent earlier. It fails if `handler` throws. */
    answer<T extends Topic>(topic: T, handler: Handler<T>) {
      services.on(topic, handler);
      bus.sendPending(topic);
    },
    /** Destroys the screen, as leaving a page with the back button does. */
    close: () => fixture.destroy(),
    async press(selector: string) {
      find(selector).click();
      await settled();
    },
    async type(selector: string, value: string) {
      const field = find<HTMLInputElement>(selector);
      field.value = value;
      const eventName = field.tagName.startsWith('ION-') ? 'ionInput' : 'input';
      field.dispatchEvent(new CustomEvent(eventName, { bubbles: true, detail: { value } }));
      await settled();
    },
  };
}
