import { InjectionToken } from '@angular/core';
import type { DeviceInfo } from '../device/device-info.ts';

export interface TrackerSetup {
  /** Names the shop's account at the logging service. */
  token: string;
  /** Errors that nobody caught are sent as well. */
  uncaughtErrors: boolean;
  tag: string;
}

export interface LogEntry {
  message?: string;
  stack?: string;
  deviceInfo: DeviceInfo;
  /** The place that failed: "user-service:blockUser". */
  location: string;
}

/** Sends on its own: nobody waits for it, and nobody hears of a failure. */
export interface Tracker {
  push(entry: LogEntry): void;
}

export type ConnectTracker = (setup: TrackerSetup) => Tracker | undefined;

export const CONNECT_TRACKER = new InjectionToken<ConnectTracker>('how to reach the logging service', {
  factory: () => connectToLoggly,
});

/** Without an account there is no tracker, and errors stand in the developer console alone. */
const connectToLoggly: ConnectTracker = ({ token, uncaughtErrors, tag }) => {
  if (!token) return undefined;
  const send = (entry: object) => {
    const body = JSON.stringify(entry);
    fetch(`https://logs-01.loggly.com/inputs/${token}/tag/${tag}/`, {
      method: 'POST',
      body,
      keepalive: true,
    }).catch(() => undefined); // reporting this would send again
  };
  if (uncaughtErrors) {
    addEventListener('error', ({ message, error }) => send({ message, stack: error?.stack }));
    addEventListener('unhandledrejection', ({ reason }) =>
      send({ message: reason?.message, stack: reason?.stack }),
    );
  }
  return { push: send };
};
