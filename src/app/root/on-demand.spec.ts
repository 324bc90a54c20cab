import { TestBed } from '@angular/core/testing';
import { NavController } from '#app/platform/ionic';
import { Bus } from '#app/bus/bus';
import { Documents } from '#app/platform/cloud/documents';
import { CurrentUser } from '#app/services/user/current-user';
import { onDemandRequests, OnDemandServices } from './on-demand.ts';

it('loads the services with the first request, answers each request once, and lists every topic they handle', async () => {
  TestBed.configureTestingModule({
    providers: [
      { provide: NavController, useValue: {} },
      { provide: Documents, useValue: { read: async () => ({ name: 'Asha' }) } },
    ],
  });
  TestBed.inject(CurrentUser).uid = 'asha';
  const bus = TestBed.inject(Bus);
  const names: (string | undefined)[] = [];
  bus.on('user:publishVacationsDetails', (_, name) => names.push(name));
  TestBed.inject(OnDemandServices).initializeSubscriptions();
  const on = vi.spyOn(bus, 'on');

  bus.publish('user:getVacationsDetails');
  bus.publish('user:getVacationsDetails');
  await vi.waitFor(() => expect(names).toEqual(['Asha', 'Asha']));
  const requests = on.mock.calls.map(([topic]) => topic).filter(topic => topic !== 'auth:signedOut');
  expect(requests.sort()).toEqual([...onDemandRequests].sort());
});
