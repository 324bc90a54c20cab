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

it('sends what failed, where, and on which phone', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  connect.mockReturnValue({ push });
  TestBed.inject(ErrorLog).log(new Error('No such user'), 'user-service:blockUser');
  TestBed.inject(LogglyService).log('refused by the camera');
  await vi.waitFor(() => expect(push).toHaveBeenCalledTimes(2));

  expect(connect).toHaveBeenCalledWith({ token: 'a-token', uncaughtErrors: true, tag: 'corner_shop' });
  const [[failed], [refused]] = push.mock.calls;
  expect(failed).toMatchObject({ message: 'No such user', location: 'user-service:blockUser' });
  expect(failed.deviceInfo).toMatchObject({ platform: 'web', isVirtual: false });
  expect(refused).toEqual({ deviceInfo: failed.deviceInfo, location: '' });
});

it('goes on without a tracker', () => {
  expect(() => TestBed.inject(LogglyService).log(null)).not.toThrow();
});
