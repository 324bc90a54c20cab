import { Component, inject, signal } from '@angular/core';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { PdfViewComponent } from '#app/components/ui/pdf-view/pdf-view.component';
import { ConfigService } from '#app/platform/config/config.service';
import { ExternalBrowser } from '#app/platform/device/external-browser';
import { IonButton, IonContent, IonFooter, IonIcon, IonToolbar } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';

/** Shows an invoice or credit note: `{ state: { pdfUrl, orderId } }`. The order number is optional. */
@Component({
  selector: 'app-view-pdf',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    PageHeaderComponent,
    PdfViewComponent,
    TranslatePipe,
  ],
  template: `
    <app-page-header
      backBtn
      [headerTxt]="
        orderNumber
          ? ('USER_ORDER_DETAILS.header_text' | translate) + ': ' + orderNumber
          : ('USER_ORDER_DETAILS.invoice' | translate)
      "
    >
      <ion-button [attr.aria-label]="'VIEW_PDF.zoom' | translate" (click)="isZoomed.set(!isZoomed())">
        <ion-icon
          slot="icon-only"
          aria-hidden="true"
          [name]="isZoomed() ? 'contract-outline' : 'expand-outline'"
        />
      </ion-button>
    </app-page-header>
    <ion-content [scrollY]="false">
      @if (pdfUrl) {
        <app-pdf-view [src]="pdfUrl" [zoom]="isZoomed() ? 2 : 1" />
      }
    </ion-content>
    <ion-footer>
      <ion-toolbar>
        <ion-button expand="block" size="large" [disabled]="!pdfUrl" (click)="downloadPDF()">
          <ion-icon slot="start" name="download-outline" aria-hidden="true" />
          {{ 'VIEW_PDF.download_pdf' | translate }}
        </ion-button>
      </ion-toolbar>
    </ion-footer>
  `,
  host: { class: 'wide-page' },
})
export default class ViewPdfPage {
  private readonly browser = inject(ExternalBrowser);
  private readonly config = inject(ConfigService);
  private readonly state = navigationState<'view-pdf'>();

  protected readonly pdfUrl = this.state?.pdfUrl;
  protected readonly orderNumber = this.state?.orderId
    ? `${this.config.environment.orderIdPrefix}${this.state.orderId}`
    : '';
  protected readonly isZoomed = signal(false);

  protected downloadPDF(): void {
    this.browser.open(this.pdfUrl);
  }
}
