import { Component, computed, inject, signal } from '@angular/core';
import {
  IonButton,
  IonCard,
  IonCardContent,
  IonIcon,
  IonLabel,
  IonSegment,
  IonSegmentButton,
  NavController,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { LocalStore } from '#app/platform/storage/local-store';
import { CheckoutState } from './checkout.state.ts';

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
  protected readonly checkout = inject(CheckoutState);
  protected readonly addressType = signal<'shipping' | 'billing'>('shipping');
  /** The address of the selected tab. Undefined if there is none, or if billing is the same as shipping. */
  protected readonly address = computed(() => {
    const [shipping, billing] = [this.checkout.address(), this.checkout.billingAddress()];
    if (this.addressType() === 'shipping') return shipping;
    return billing?.id === shipping?.id ? undefined : billing;
  });

  private readonly navigation = inject(NavController);
  private readonly store = inject(LocalStore);

  protected async onClickChangeOrAddAddress(): Promise<void> {
    await this.store.set('productsInCart', this.checkout.lines()); // preserves the notes typed so far
    await this.navigation.navigateForward('select-address', { state: { type: this.addressType() } });
  }
}
