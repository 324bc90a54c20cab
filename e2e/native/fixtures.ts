import { chromium, type Browser } from 'playwright-core';
import { expect, test as base } from 'vitest';
import { BackendProcess } from '#testing/backend-process';
import { freePort } from '../../tools/free-port.mjs';
import { AndroidPhone } from './android-phone.ts';
import { NativeProjects } from './native-projects.ts';

/** The app's page is on https, and the test backend is not. */
const ALLOW_LOCAL_BACKEND = '--disable-features=AutoupgradeMixedContent,LocalNetworkAccessChecks';

/** A test of the app on an emulated Android phone. The backend is on another origin, as in real life. */
export const test = base.extend<{
  projects: NativeProjects;
  backend: BackendProcess;
  browser: Browser;
  phone: AndroidPhone;
}>({
  projects: [async ({}, use) => use(await NativeProjects.create('phone')), { scope: 'file' }],
  backend: [
    async ({}, use) => {
      const port = String(await freePort());
      const env = { PORT: port, PUBLIC_URL: `http://localhost:${port}` };
      const backend = await BackendProcess.open(env, 'backend/main.ts');
      await backend.put('popups/launch', { active: false });
      await use(backend);
      await backend.close();
    },
    { scope: 'file' },
  ],
  browser: [
    async ({}, use) => {
      const executablePath = process.env['CHROMIUM'] ?? '/usr/bin/chromium';
      const browser = await chromium.launch({ executablePath, args: [ALLOW_LOCAL_BACKEND] });
      await use(browser);
      await browser.close();
    },
    { scope: 'file' },
  ],
  phone: async ({ backend, browser, projects }, use) => {
    const phone = new AndroidPhone(browser, backend.url, projects);
    phone.project.hasFirebase = true; // most tests are not about a missing Firebase account
    await use(phone);
    await phone.close();
    expect(phone.crash, 'the plugin call that crashed the app').toBeUndefined();
  },
});
