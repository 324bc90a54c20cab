/*
 * Drives the navigation map through one visit with a fake clock and stubbed location services, and
 * collects what it emits. The page is first visible, then hidden, then visible but inactive, and
 * each stage relies on the state left by the one before.
 */
import { TestBed } from '@angular/core/testing';
import { builtInEnvironment } from '#domain/config/environment';
import type { LatLng } from '#domain/places/geocoding';
import { BackgroundLocation } from '#app/platform/device/background-location';
import { DeviceLocation } from '#app/platform/device/device-location';
import { ConfigService } from '#app/platform/config/config.service';
import { MapsService } from '#app/services/maps/maps.service';
import { NavigationMapComponent } from './navigation-map.component.ts';

const INTERVAL_MS = builtInEnvironment.timeToUpdateAgentLocation;
const here = { lat: 9.9, lng: 76.2 };

beforeEach(() => {
  // Date is faked together with the interval because the background throttle compares Date.now()
  // values. Other timers, such as setTimeout, stay real.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
});
afterEach(() => void vi.restoreAllMocks());

it('reports positions from the background at most once per interval, and none after the page is left', async () => {
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(false);
  const read = vi.fn(async () => here);
  const stopWatch = vi.fn();
  const watch = vi.fn<BackgroundLocation['watch']>(() => stopWatch);
  TestBed.configureTestingModule({
    providers: [
      { provide: BackgroundLocation, useValue: { watch } },
      { provide: ConfigService, useValue: { environment: builtInEnvironment } },
      { provide: DeviceLocation, useValue: { read } },
      { provide: MapsService, useValue: { getDirections: async () => ({ status: 'UNKNOWN_ERROR' }) } },
    ],
  });
  const fixture = TestBed.createComponent(NavigationMapComponent);
  const located: LatLng[] = [];
  fixture.componentInstance.located.subscribe(position => located.push(position));
  const inputs = {
    labelSection: 'DELIVERY_NAVIGATION',
    destination: here,
    active: true,
    trackInBackground: true,
  };
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  // The background watch starts only after the first position was read and emitted, so located
  // already holds here.
  await vi.waitFor(() => expect(watch).toHaveBeenCalledOnce());
  // Calls the position callback that the component passed as the second argument of watch.
  const moveTo = (lat: number) => watch.mock.lastCall![1]({ ...here, lat });

  isHidden.mockReturnValue(true);
  // At one and the same fake time, 1 is emitted and 2 is dropped. After a full interval the
  // difference is no longer below the limit, so 3 passes.
  moveTo(1);
  moveTo(2);
  vi.advanceTimersByTime(INTERVAL_MS);
  moveTo(3);
  expect(located.map(({ lat }) => lat)).toEqual([here.lat, 1, 3]);

  // Visible again, because a hidden page skips the reading anyway: only now would a timer that is
  // still running show up as a second read.
  isHidden.mockReturnValue(false);
  fixture.componentRef.setInput('active', false);
  await fixture.whenStable();
  vi.advanceTimersByTime(INTERVAL_MS);
  expect(stopWatch).toHaveBeenCalledOnce();
  expect(read).toHaveBeenCalledOnce();
});
