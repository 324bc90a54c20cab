import { TestBed } from '@angular/core/testing';
import { ConfigService } from '../config/config.service.ts';
import { ErrorLog, REMOTE_LOGGER } from './error-log.ts';
import { LogglyService } from './loggly.service.ts';
import { CONNECT_TRACKER } from './tracker.ts';

const push = vi.fn();
const connect = vi.fn();

beforeEach(() => {
  vi.resetAllMocks();
  const environment = { LOGGLY_API_KEY: 'a-token', storeName: 'Corner Shop' };
  TestBed.configureTestingModule({
    providers: [
      { provide: ConfigService, useValue: { environment } },
      { provide: CONNECT_TRACKER, useValue: connect },
      { provide: REMOTE_LOGGER, useExisting: LogglyService },
    ],
  });
});

it('sends the error, its location and the device information', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  connect.mockReturnValue({ push });
  TestBed.inject(ErrorLog).log(new Error('No such user'), 'user-service:blockUser');
  TestBed.inject(LogglyService).log('camera permission denied');
  await vi.waitFor(() => expect(push).toHaveBeenCalledTimes(2));

  expect(connect).toHaveBeenCalledWith({ token: 'a-token', uncaughtErrors: true, tag: 'corner_shop' });
  const [[errorEntry], [stringEntry]] = push.mock.calls;
  expect(errorEntry).toMatchObject({ message: 'No such user', location: 'user-service:blockUser' });
  expect(errorEntry.deviceInfo).toMatchObject({ platform: 'web', isVirtual: false });
  expect(stringEntry).toEqual({ deviceInfo: errorEntry.deviceInfo, location: '' });
});

it('does not throw without a tracker', () => {
  expect(() => TestBed.inject(LogglyService).log(null)).not.toThrow();
});
