import { Component, computed, input, output, signal } from '@angular/core';
import type { Address } from '#domain/user/address';
import { IonButton, IonIcon, IonLabel } from '#app/platform/ionic';
import { IonCard, IonCardContent, IonSegment, IonSegmentButton } from '#app/platform/ionic-lazy';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Shows the order's shipping and billing addresses, with a button to change them. */
@Component({
  selector: 'app-address-choice',
  imports: [
    IonButton,
    IonCard,
    IonCardContent,
    IonIcon,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    TranslatePipe,
  ],
  templateUrl: './address-choice.component.html',
  styleUrl: './address-choice.component.css',
})
export class AddressChoiceComponent {
  readonly shipping = input.required<Address | undefined>();
  readonly billing = input.required<Address | undefined>();
  /** Why the order cannot be delivered to the address. */
  readonly problem = input<LabelKey>();
  readonly changeAddress = output<'shipping' | 'billing'>();

  protected readonly addressType = signal<'shipping' | 'billing'>('shipping');
  /** The address of the selected tab. Undefined if there is none, or if billing is the same as shipping. */
  protected readonly address = computed(() => {
    const [shipping, billing] = [this.shipping(), this.billing()];
    if (this.addressType() === 'shipping') return shipping;
    return billing?.id === shipping?.id ? undefined : billing;
  });
}
