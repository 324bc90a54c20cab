import { InjectionToken } from '@angular/core';
import type { DeviceInfo } from '../device/device-info.ts';

interface TrackerSetup {
  /** The shop's token for the logging service. */
  token: string;
  /** Also report uncaught errors. */
  uncaughtErrors: boolean;
  tag: string;
}

interface LogEntry {
  message?: string;
  stack?: string;
  deviceInfo: DeviceInfo;
  /** The code that failed: "user-service:blockUser". */
  location: string;
}

/** Fire and forget: `push` returns immediately and ignores failures. */
interface Tracker {
  push(entry: LogEntry): void;
}

type ConnectTracker = (setup: TrackerSetup) => Tracker | undefined;

export const CONNECT_TRACKER = new InjectionToken<ConnectTracker>('CONNECT_TRACKER', {
  factory: () => connectToLoggly,
});

/** Returns undefined without a token; errors then only appear in the console. */
const connectToLoggly: ConnectTracker = ({ token, uncaughtErrors, tag }) => {
  if (!token) return undefined;
  const send = (entry: object) => {
    const body = JSON.stringify(entry);
    fetch(`https://logs-01.loggly.com/inputs/${token}/tag/${tag}/`, {
      method: 'POST',
      body,
      keepalive: true,
    }).catch(() => undefined); // reporting this failure would trigger another request
  };
  if (uncaughtErrors) {
    addEventListener('error', ({ message, error }) =>
      send({ message, stack: (Object(error) as Error).stack }),
    );
    addEventListener('unhandledrejection', ({ reason }) => {
      const { message, stack } = Object(reason) as Error;
      send({ message, stack });
    });
  }
  return { push: send };
};
