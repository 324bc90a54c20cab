import { Component, inject } from '@angular/core';
import type { BannerLink } from '#domain/links/banner-link';
import { createLink } from '#domain/links/link-kind';
import type { StoredImage } from '#domain/product/image';
import { bannerId, type Banner } from '#domain/promo/banner';
import { screenBus } from '#app/bus/screen-bus';
import { LinkFieldComponent } from '#app/components/admin/form/link-field.component';
import { requireImageWhile } from '#app/components/admin/form/require-image';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';

interface BannerForm {
  active: boolean;
  image: Partial<StoredImage>;
  link: BannerLink;
}

/** Edits one banner slot. */
@Component({
  selector: 'app-banner-settings',
  imports: [ADMIN_KIT, LinkFieldComponent, TranslatePipe],
  template: `
    <app-admin-page
      [heading]="{ text: ('BANNER_SETTINGS.banner' | translate) + ' ' + slot }"
      backTo="admin-banners"
    >
      @if (editor.loaded()) {
        <app-section>
          <app-switch-field label="BANNER_SETTINGS.active" [formField]="editor.form.active" />
          <app-image-field
            class="full"
            label="BANNER_SETTINGS.banner_image"
            uploadLabel="SHARED.upload"
            [formField]="editor.form.image"
          />
        </app-section>
        <app-section>
          <app-link-field label="BANNER_SETTINGS.link_with" [formField]="editor.form.link" />
        </app-section>
      } @else {
        <app-loading-state for="banners:getBanners" (retry)="load()" />
      }
      <app-save-bar [editor]="editor" />
    </app-admin-page>
  `,
})
export default class BannerSettingsPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('banner-settings-page');
  private readonly state = navigationState<'banner-settings'>();
  protected readonly slot = this.state?.index ?? 1;

  protected readonly editor = new Editor<BannerForm>({
    defaults: { active: false, image: {}, link: createLink('none') },
    rules: form => requireImageWhile(form.active, form.image, 'BANNER_SETTINGS.upload_banner_msg'),
    save: ({ image, ...changes }) =>
      this.actions.send('banners:saveBanner', { ...changes, org: image && (image.url ?? '') }, this.slot),
    savedText: 'BANNER_SETTINGS.data_saved_msg',
  });

  constructor() {
    if (this.state?.index) this.show(this.state.bannerData);
    // The navigation state survives a reload, so it can be older than the last save.
    this.bus.on('banners:publishBanners', banners =>
      this.show(banners.find(({ id }) => id === bannerId(this.slot))),
    );
    this.load();
  }

  protected load(): void {
    this.bus.publish('banners:getBanners');
  }

  private show(banner?: Banner | null): void {
    this.editor.load(
      banner ? { active: banner.active ?? true, image: { url: banner.org }, link: banner.link } : {},
    );
  }
}
