import { createEnvironmentInjector, EnvironmentInjector, type Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular';
import type { Shop } from '#testing/shop';
import { Bus, type Topic } from '../../bus/bus.ts';
import type { Topics } from '../../bus/topics.ts';
import { BackendAddress } from '../../platform/cloud/backend-address.ts';
import { Connection } from '../../platform/cloud/connection.ts';
import { Documents } from '../../platform/cloud/documents.ts';
import { Identity } from '../../platform/cloud/identity.ts';
import { LiveQueries } from '../../platform/cloud/live-queries.ts';
import { SessionMemory } from '../../platform/cloud/session-memory.ts';
import { LabelService } from '../../platform/labels/label.service.ts';
import { services } from '../../root/services.ts';
import { UserAdministration } from '../user/user-administration.ts';

/** Milliseconds after which an answer will not come any more. */
const patience = 5000;

/** The services as on a phone, with the real backend behind them. */
export class Phone {
  private readonly shop: Shop;
  private readonly injector: Injector;
  private readonly bus: Bus;

  private constructor(shop: Shop, injector: Injector) {
    this.shop = shop;
    this.injector = injector;
    this.bus = injector.get(Bus);
  }

  /** The phone under test, at its start. `navigateRoot` is told each screen that takes the place of all others. */
  static start(shop: Shop, navigateRoot = vi.fn()): Phone {
    TestBed.configureTestingModule({
      providers: [
        { provide: BackendAddress, useValue: shop.address },
        { provide: NavController, useValue: { navigateRoot } },
      ],
    });
    void TestBed.inject(LabelService).intializeSubscriptions();
    for (const service of services) TestBed.inject(service).initializeSubscriptions();
    return new Phone(shop, TestBed.inject(EnvironmentInjector));
  }

  /** A second phone beside it, for what administrators do with people. */
  static async ofAdministrator(shop: Shop): Promise<Phone> {
    const nothingKept = { read: async () => undefined, write: async () => undefined };
    const injector = createEnvironmentInjector(
      [
        { provide: SessionMemory, useValue: nothingKept },
        ...[Bus, Connection, Documents, Identity, LiveQueries, UserAdministration],
      ],
      TestBed.inject(EnvironmentInjector),
    );
    injector.get(UserAdministration).initializeSubscriptions();
    const identity = injector.get(Identity);
    const phoneNo = '+911000000001';
    await identity.signInWithCode(await identity.sendCode(phoneNo), await shop.codeFor(phoneNo));
    return new Phone(shop, injector);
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
