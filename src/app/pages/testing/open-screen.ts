import type { Provider, Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { Preferences } from '@capacitor/preferences';
import { NavController } from '@ionic/angular';
import { builtInEnvironment, type EnvironmentConfig } from '#domain/config/environment';
import { Bus, type Topic } from '#app/bus/bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { ConfigService } from '#app/platform/config/config.service';
import { LabelService } from '#app/platform/labels/label.service';
import type { StoredValues } from '#app/platform/storage/stored-values';
import { SharedService } from '#app/services/shared/shared.service';

export interface ScreenOptions {
  /** What the shop has set. */
  environment?: Partial<EnvironmentConfig>;
  /** What the phone remembers. */
  stored?: Partial<StoredValues>;
  /** What the opener of a modal hands over. */
  inputs?: Record<string, unknown>;
  /** What the screen before this one hands over. */
  state?: object;
  /** Services that answer without the bus, and whatever else the test replaces. */
  providers?: Provider[];
}

/** Stand for themselves: `SHARED.ok` reads "ok". */
const texts = new Proxy({}, { get: (_, key) => key });
const labels = new Proxy({}, { get: () => texts });

const noAnswer = () => new Promise<never>(() => {});
const noNews = () => ({ stop: () => {} });

/** Services that ask the shop by themselves hear nothing, and nothing fails when the test is over. */
const silentDocuments: Partial<Record<keyof Documents, () => unknown>> = {
  read: noAnswer,
  readFields: noAnswer,
  list: noAnswer,
  watch: noNews,
  follow: () => ({ ...noNews(), answered: noAnswer() }),
  watchOne: noNews,
  newId: () => 'new',
  add: noAnswer,
  set: noAnswer,
  merge: noAnswer,
  update: noAnswer,
  delete: noAnswer,
  batch: noAnswer,
};

class ListenedBus extends Bus {
  readonly asked = vi.fn<(topic: Topic, ...content: unknown[]) => void>();

  override publish<T extends Topic>(topic: T, ...args: Topics[T]): void {
    this.asked(topic, ...args);
    super.publish(topic, ...args);
  }

  tell<T extends Topic>(topic: T, ...args: Topics[T]): void {
    super.publish(topic, ...args);
  }
}

/**
 * A screen as people meet it: what it shows and says, and what they do with it. The test answers in place of the
 * services: `await screen.hear('user:publishUserInfo', asha)`.
 */
export async function openScreen(screen: Type<unknown>, situation: ScreenOptions = {}) {
  const { environment, stored = {}, inputs = {}, state, providers = [] } = situation;
  const bus = new ListenedBus();
  const navigation = { navigateForward: vi.fn(), navigateRoot: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      { provide: Bus, useValue: bus },
      { provide: ConfigService, useValue: { environment: { ...builtInEnvironment, ...environment } } },
      { provide: LabelService, useValue: { labels, intializeSubscriptions: async () => undefined } },
      { provide: NavController, useValue: navigation },
      { provide: Documents, useValue: silentDocuments },
      { provide: Functions, useValue: { call: noAnswer, get: noAnswer } },
      ...providers,
    ],
  });
  await Preferences.keys(); // which loads it: the first screen of a file would wait for it longer than the test
  localStorage.clear();
  for (const [key, value] of Object.entries(stored))
    localStorage.setItem(`CapacitorStorage.${key}`, JSON.stringify(value));
  vi.spyOn(TestBed.inject(Router), 'currentNavigation').mockReturnValue({ extras: { state } } as never);

  const shared = TestBed.inject(SharedService);
  const told = vi.fn<(message: string) => Promise<void>>().mockResolvedValue();
  vi.spyOn(shared, 'presentAlert').mockImplementation(message => told(message));
  vi.spyOn(shared, 'presentToast').mockImplementation(message => told(message));
  vi.spyOn(shared, 'presentLoading').mockResolvedValue();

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
    /** Called with the text of each alert and toast. */
    told,
    /** Called with each topic that the screen publishes, and what it carries. */
    asked: bus.asked,
    async hear<T extends Topic>(topic: T, ...args: Topics[T]) {
      bus.tell(topic, ...args);
      await settled();
    },
    async press(selector: string) {
      find(selector).click();
      await settled();
    },
    async type(selector: string, value: string) {
      const field = find<HTMLInputElement>(selector);
      field.value = value;
      const typed = field.tagName === 'INPUT' ? 'input' : 'ionInput';
      field.dispatchEvent(new CustomEvent(typed, { bubbles: true, detail: { value } }));
      await settled();
    },
  };
}
