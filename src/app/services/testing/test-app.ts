import { EnvironmentInjector, type Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ApiError } from '#domain/cloud/api-error';
import { NavController } from '#app/platform/ionic';
import type { BackendProcess } from '#testing/backend-process';
import { Bus, type Topic } from '#app/bus/bus';
import type { Topics } from '#app/bus/topics';
import { BACKEND_URL } from '#app/platform/cloud/backend-url';
import { Connection } from '#app/platform/cloud/connection';
import { Documents } from '#app/platform/cloud/documents';
import { Identity } from '#app/platform/cloud/identity';
import { LiveQueries } from '#app/platform/cloud/live-queries';
import { SessionStore } from '#app/platform/cloud/session-store';
import { createClientInjector } from '#app/platform/cloud/testing/client-injector';
import { LabelService } from '#app/platform/labels/label.service';
import { services } from '#app/root/services';
import { staffServices } from '#app/root/staff';
import { UserAdministration } from '../user/user-administration.ts';

const RESPONSE_TIMEOUT_MS = 45_000;

/** Runs the app's services against a real backend process. */
export class TestApp {
  private readonly backend: BackendProcess;
  private readonly injector: Injector;
  private readonly bus: Bus;

  private constructor(backend: BackendProcess, injector: Injector) {
    this.backend = backend;
    this.injector = injector;
    this.bus = injector.get(Bus);
  }

  /** Starts the app under test. `navigateRoot` records root navigations. */
  static start(backend: BackendProcess, navigateRoot = vi.fn()): TestApp {
    TestBed.configureTestingModule({
      providers: [
        { provide: BACKEND_URL, useValue: backend.url },
        { provide: NavController, useValue: { navigateRoot } },
      ],
    });
    void TestBed.inject(LabelService).intializeSubscriptions();
    for (const service of [...services, ...staffServices]) TestBed.inject(service).initializeSubscriptions();
    return new TestApp(backend, TestBed.inject(EnvironmentInjector));
  }

  /** Starts a second client, signed in as an admin, with the user management handlers only. */
  static async startAsAdmin(backend: BackendProcess): Promise<TestApp> {
    const emptySessionStore = { read: async () => undefined, write: async () => undefined };
    const injector = createClientInjector([
      { provide: SessionStore, useValue: emptySessionStore },
      ...[Bus, Connection, Documents, Identity, LiveQueries, UserAdministration],
    ]);
    injector.get(UserAdministration).initializeSubscriptions();
    const identity = injector.get(Identity);
    const phoneNo = '+911000000001';
    await identity.signInWithCode(await identity.sendCode(phoneNo), await backend.lastOtp(phoneNo));
    return new TestApp(backend, injector);
  }

  get documents(): Documents {
    return this.injector.get(Documents);
  }

  /** Publishes `requestTopic` and resolves with the arguments of the next `responseTopic` event. */
  request<ResponseTopic extends Topic, RequestTopic extends Topic>(
    responseTopic: ResponseTopic,
    requestTopic: RequestTopic,
    ...args: Topics[RequestTopic]
  ): Promise<Topics[ResponseTopic]> {
    const response = this.next(responseTopic);
    this.bus.publish(requestTopic, ...args);
    return response;
  }

  next<T extends Topic>(topic: T): Promise<Topics[T]> {
    return new Promise((resolve, reject) => {
      const stop = this.bus.on(topic, (...args) => {
        clearTimeout(timer);
        stop();
        resolve(args);
      });
      const timer = setTimeout(
        () => reject(new Error(`Timed out waiting for ${topic}`)),
        RESPONSE_TIMEOUT_MS,
      );
    });
  }

  /** Signs in an existing user with the OTP that the backend sent. Returns the uid. */
  async signIn(phoneNo: string): Promise<string> {
    await this.request('auth:gotVerificationId', 'auth:login', phoneNo);
    const role = this.next('auth:roleOnAuthState');
    const code = await this.backend.lastOtp(phoneNo);
    const [uid] = await this.request('user:userAlreadyExists', 'auth:sendotp', code);
    await role;
    return uid;
  }
}

/** Makes the next write to the collection fail after the server has stored it, as when the connection breaks. */
export function loseNextResponse({ documents }: TestApp, collection: string): void {
  const batch = documents.batch.bind(documents);
  const spy = vi.spyOn(documents, 'batch').mockImplementation(async writes => {
    await batch(writes);
    if (!writes[0]?.path.startsWith(`${collection}/`)) return;
    spy.mockRestore();
    throw new ApiError('unavailable');
  });
}
