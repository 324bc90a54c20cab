import { createEnvironmentInjector, EnvironmentInjector, type Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular';
import type { BackendProcess } from '#testing/backend-process';
import { Bus, type Topic } from '#app/bus/bus';
import type { Topics } from '#app/bus/topics';
import { BACKEND_URL } from '#app/platform/cloud/backend-url';
import { Connection } from '#app/platform/cloud/connection';
import { Documents } from '#app/platform/cloud/documents';
import { Identity } from '#app/platform/cloud/identity';
import { LiveQueries } from '#app/platform/cloud/live-queries';
import { SessionStore } from '#app/platform/cloud/session-store';
import { LabelService } from '#app/platform/labels/label.service';
import { services } from '#app/root/services';
import { staffServices } from '#app/root/staff';
import { UserAdministration } from '../user/user-administration.ts';

/** Milliseconds after which an answer will not come any more. */
const patience = 5000;

/** The services as on a phone, with the real backend behind them. */
export class TestApp {
  private readonly shop: BackendProcess;
  private readonly injector: Injector;
  private readonly bus: Bus;

  private constructor(shop: BackendProcess, injector: Injector) {
    this.shop = shop;
    this.injector = injector;
    this.bus = injector.get(Bus);
  }

  /** The phone under test, at its start. `navigateRoot` is told each screen that takes the place of all others. */
  static start(shop: BackendProcess, navigateRoot = vi.fn()): TestApp {
    TestBed.configureTestingModule({
      providers: [
        { provide: BACKEND_URL, useValue: shop.address },
        { provide: NavController, useValue: { navigateRoot } },
      ],
    });
    void TestBed.inject(LabelService).intializeSubscriptions();
    for (const service of [...services, ...staffServices]) TestBed.inject(service).initializeSubscriptions();
    return new TestApp(shop, TestBed.inject(EnvironmentInjector));
  }

  /** A second phone beside it, for what administrators do with people. */
  static async ofAdministrator(shop: BackendProcess): Promise<TestApp> {
    const nothingKept = { read: async () => undefined, write: async () => undefined };
    const injector = createEnvironmentInjector(
      [
        { provide: SessionStore, useValue: nothingKept },
        ...[Bus, Connection, Documents, Identity, LiveQueries, UserAdministration],
      ],
      TestBed.inject(EnvironmentInjector),
    );
    injector.get(UserAdministration).initializeSubscriptions();
    const identity = injector.get(Identity);
    const phoneNo = '+911000000001';
    await identity.signInWithCode(await identity.sendCode(phoneNo), await shop.codeFor(phoneNo));
    return new TestApp(shop, injector);
  }

  get documents(): Documents {
    return this.injector.get(Documents);
  }

  /** Asks over the bus and waits for this answer. */
  ask<Answer extends Topic, Request extends Topic>(
    answer: Answer,
    request: Request,
    ...args: Topics[Request]
  ): Promise<Topics[Answer]> {
    const heard = this.next(answer);
    this.bus.publish(request, ...args);
    return heard;
  }

  next<T extends Topic>(topic: T): Promise<Topics[T]> {
    return new Promise((heard, failed) => {
      const stop = this.bus.on(topic, (...args) => {
        clearTimeout(timer);
        stop();
        heard(args);
      });
      const timer = setTimeout(() => failed(new Error(`${topic} was not heard`)), patience);
    });
  }

  /** Of somebody whom the shop knows, with the code that it has sent. */
  async signIn(phoneNo: string): Promise<string> {
    await this.ask('auth:gotVerificationId', 'auth:login', phoneNo);
    const role = this.next('auth:roleOnAuthState');
    const code = await this.shop.codeFor(phoneNo);
    const [uid] = await this.ask('user:userAlreadyExists', 'auth:sendotp', code);
    await role;
    return uid;
  }
}
