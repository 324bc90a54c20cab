import { Component, computed, inject, input } from '@angular/core';
import type { PromoPopup } from '#domain/promo/promo-popup';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';
import { IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { BannerLinks } from '#app/services/widgets/banner-links';

/** Modal with a promotional banner. Tapping the banner opens its link. */
@Component({
  selector: 'app-promo-popup',
  host: { class: 'ion-page' },
  imports: [IonIcon, ImagePreloaderDirective, TranslatePipe],
  template: `
    <button
      type="button"
      class="bare-button close"
      [attr.aria-label]="'SHARED.close' | translate"
      (click)="closePopup()"
    >
      <ion-icon name="close" aria-hidden="true" />
    </button>
    @if (banner(); as banner) {
      <button type="button" class="bare-button banner" (click)="onClickPopup()">
        <img [alt]="popup()?.link?.name || ('SIDEMENU.offers' | translate)" [targetSource]="banner" />
      </button>
    }
  `,
  styleUrl: './promo-popup.page.css',
})
export default class PromoPopupPage {
  readonly popup = input<PromoPopup>();
  protected readonly banner = computed(() => this.popup()?.banner?.mob || this.popup()?.banner?.url);
  protected readonly closePopup = modalCloser();
  private readonly links = inject(BannerLinks);

  protected async onClickPopup(): Promise<void> {
    await this.closePopup();
    await this.links.bannerLink(this.popup() ?? {});
  }
}
