import { Component, inject, input, output, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { OrderSectionComponent } from '#app/components/order/order-section/order-section.component';
import { SignatureFieldComponent } from '#app/components/ui/signature-field/signature-field.component';
import { IonButton } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { OrderExtras } from '#app/services/order/order-extras';

/** The customer's signature on an order, or a field to sign in. */
@Component({
  selector: 'app-order-signature',
  imports: [IonButton, OrderSectionComponent, SignatureFieldComponent, TranslatePipe],
  template: `
    @let heading = 'USER_ORDER_DETAILS.your_signature' | translate;
    <app-order-section [heading]="heading">
      @if (order().userSignUrl; as url) {
        <img [src]="url" [alt]="heading" width="300" height="200" />
      } @else {
        <app-signature-field [attr.aria-label]="heading" [(signature)]="signature" />
        <div>
          <ion-button
            size="small"
            fill="clear"
            color="dark"
            [disabled]="!signature()"
            (click)="signature.set('')"
          >
            {{ 'SHARED.clear' | translate }}
          </ion-button>
          <ion-button
            size="small"
            fill="outline"
            [disabled]="!signature() || isSaving()"
            (click)="submitSign()"
          >
            {{ 'SHARED.submit' | translate }}
          </ion-button>
        </div>
      }
    </app-order-section>
  `,
  styles: `
    img,
    app-signature-field {
      justify-self: center;
      object-fit: contain;
    }
    div {
      text-align: end;
    }
  `,
})
export class OrderSignatureComponent {
  readonly order = input.required<WithId<Order>>();
  readonly signed = output();

  private readonly dialogs = inject(Dialogs);
  private readonly extras = inject(OrderExtras);

  protected readonly signature = signal('');
  protected readonly isSaving = signal(false);

  protected async submitSign(): Promise<void> {
    this.isSaving.set(true);
    const isSaved = await this.extras.submitUserSign(this.signature(), this.order().id);
    this.isSaving.set(false);
    if (isSaved) this.signed.emit();
    else await this.dialogs.presentFailure();
  }
}
