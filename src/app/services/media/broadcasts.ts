import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';

/** Stores a broadcast with its images. The server then delivers it to every active user. */
@Service()
export class Broadcasts {
  private readonly bus = serviceBus('media-service');
  private readonly documents = inject(Documents);
  private readonly files = inject(Files);

  initializeSubscriptions(): void {
    this.bus.on('media:broadcastMessage', async (...args) => {
      await this.broadcastMessage(...args);
      this.bus.publish('media:broadcastMessageSuccess');
    });
    this.bus.onFailure('media:broadcastMessage', code => {
      this.bus.publish('media:broadcastMessageFailure');
      // Another broadcast has been sent meanwhile. Its time tells the user how long to wait.
      if (code === 'too-many') this.bus.publish('media:PermissionToBroadcast');
    });
    this.bus.on('media:PermissionToBroadcast', async () => {
      const [newest] = await this.documents.list('broadcast', {
        ...newestFirst('createdAt'),
        limit: 1,
      });
      if (newest) this.bus.publish('media:PermissionToBroadcastSuccess', newest);
    });
  }

  private async broadcastMessage(
    ...[dataUrls, { id, ...content }]: Topics['media:broadcastMessage']
  ): Promise<void> {
    const path = `broadcast/${id}` as const;
    if (await this.documents.read(path)) return; // An earlier attempt was stored, but its response was lost.
    const images: { url: string }[] = [];
    for (const dataUrl of dataUrls)
      images.push({ url: await this.files.upload(`${path}/images/${Date.now()}.png`, dataUrl) });
    await this.documents.set(path, { ...content, images });
  }
}
