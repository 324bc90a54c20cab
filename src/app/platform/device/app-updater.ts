import { DOCUMENT, inject, Service } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import type { LiveUpdatePlugin } from '@capawesome/capacitor-live-update';
import { endpoints, type AppRelease } from '#domain/cloud/protocol';
import { BACKEND_URL } from '../cloud/backend-url.ts';
import { httpRequest } from '../cloud/http-request.ts';
import { NativeApp } from './native-app.ts';

type UpdateStatus = 'up to date' | 'downloading' | 'error';

const CHECK_TIMEOUT_MS = 20_000;

/** The release that index.html has left because it did not start. */
const BROKEN_RELEASE_KEY = 'brokenRelease';

const LiveUpdate = registerPlugin<LiveUpdatePlugin>('LiveUpdate');

/**
 * Updates the web part of the phone apps without an app store, with the build that the shop's server has. A browser
 * always loads that build.
 */
@Service()
export class AppUpdater {
  private readonly app = inject(NativeApp);
  private readonly backendUrl = inject(BACKEND_URL);
  private readonly document = inject(DOCUMENT);

  /** Without this, the phone returns to the build from the store, because it takes the update for broken. */
  confirmStart(): void {
    if (Capacitor.isNativePlatform()) void LiveUpdate.ready();
  }

  async sync(report: (status: UpdateStatus) => void): Promise<void> {
    if (!Capacitor.isNativePlatform()) return report('up to date');
    try {
      const url = this.backendUrl + endpoints.appRelease;
      const release = await httpRequest<AppRelease>(url, '', CHECK_TIMEOUT_MS);
      if (!(await this.isUsable(release))) return report('up to date');

      report('downloading');
      const bundleId = release.id;
      const { bundleIds } = await LiveUpdate.getDownloadedBundles();
      if (!bundleIds.includes(bundleId))
        await LiveUpdate.downloadBundle({ bundleId, url: `${url}/${bundleId}`, artifactType: 'manifest' });
      await LiveUpdate.setNextBundle({ bundleId });
      await LiveUpdate.reload();
    } catch {
      report('error');
    }
  }

  private async isUsable({ id, version, backendUrl }: AppRelease): Promise<boolean> {
    const installedId = this.document.querySelector<HTMLMetaElement>('meta[name=release]')?.content;
    // With another address in it, the update would not reach its server, and could never be replaced.
    if (id === installedId || backendUrl !== this.backendUrl) return false;
    if (version !== (await this.app.version())) return false;
    const { bundleIds } = await LiveUpdate.getBlockedBundles(); // they did not start before
    return ![...bundleIds, localStorage.getItem(BROKEN_RELEASE_KEY)].includes(id);
  }
}
