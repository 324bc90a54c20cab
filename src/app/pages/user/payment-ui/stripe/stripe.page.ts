import { Component, inject, input, viewChild, type ElementRef } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { endpoints } from '#domain/cloud/protocol';
import type { CardConfirmation, CardFrameCommand, CardFrameEvent } from '#domain/payment/gateways';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { BACKEND_URL } from '#app/platform/cloud/backend-url';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** The card modal. The form is a page of the backend in a frame, so card numbers never reach the app. */
@Component({
  selector: 'app-stripe',
  imports: [CurrencyPipe, ModalHeaderComponent, TranslatePipe],
  host: { '(window:message)': 'onMessage($event)' },
  template: `
    <app-modal-header [headerTxt]="'PAYMENT.make_payment' | translate" />
    <p>
      {{ 'PAYMENT.add_card_details' | translate }}
      <b class="amount">{{ amount() | currency }}</b>
    </p>
    <iframe #frame allow="payment" [title]="'PAYMENT.add_card_details' | translate" [src]="frameUrl"></iframe>
  `,
  styles: `
    :host {
      background: var(--color-background);
    }
    p {
      display: flex;
      justify-content: space-between;
      gap: var(--space-m);
      /* Aligned with the form in the frame. */
      inline-size: min(100%, 560px);
      margin: var(--page-margin) auto 0;
      padding-inline: var(--page-margin);
      font-size: var(--text-l);
    }
    iframe {
      flex: 1;
      border: 0;
    }
  `,
})
export default class StripePage {
  readonly amount = input<number>();
  /** Starts the payment once the card is valid, and calls back with what the frame needs to confirm it. */
  readonly startPayment = input<(confirmCard: (confirmation: CardConfirmation) => void) => void>();
  readonly openBankPage = input<(url: string) => void>();

  private readonly close = modalCloser();
  private readonly frame = viewChild.required<ElementRef<HTMLIFrameElement>>('frame');
  private readonly url = new URL(
    `${inject(BACKEND_URL)}${endpoints.pay}card?label=${encodeURIComponent(inject(LabelService).labels.PAYMENT.make_payment)}`,
  );
  protected readonly frameUrl = inject(DomSanitizer).bypassSecurityTrustResourceUrl(this.url.href);

  protected onMessage({ source, origin, data }: MessageEvent<CardFrameEvent | undefined>): void {
    const frame = this.frame().nativeElement.contentWindow;
    if (!frame || source !== frame || origin !== this.url.origin) return;
    if (data?.type === 'cardFinished') void this.close();
    if (data?.type === 'bankPageRequired') this.openBankPage()?.(data.url);
    if (data?.type === 'cardEntered')
      this.startPayment()?.(confirmation =>
        frame.postMessage({ type: 'confirmCard', ...confirmation } satisfies CardFrameCommand, origin),
      );
  }
}
