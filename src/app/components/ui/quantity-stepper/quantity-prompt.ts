import { inject, Service } from '@angular/core';
import { LabelService } from '#app/platform/labels/label.service';
import { SharedService } from '#app/services/shared/shared.service';

/** For whoever wants many: typing is quicker than tapping. */
@Service()
export class QuantityPrompt {
  private readonly labels = inject(LabelService);
  private readonly shared = inject(SharedService);

  /** A whole number from 1 on. Undefined when the person thought better of it. */
  async ask(): Promise<number | undefined> {
    const { SHARED, USER_CART } = this.labels.labels;
    let quantity: number | undefined;
    const take = ({ qty }: { qty: string }) => {
      const typed = Number.parseInt(qty, 10);
      if (typed >= 1) quantity = typed;
      else void this.shared.presentToast(USER_CART.enter_valid_qty, 2000, 'above-footer');
      return quantity !== undefined; // false leaves the question open
    };
    await this.shared.presentDialog({
      subHeader: USER_CART.enter_quantity,
      inputs: [{ name: 'qty', type: 'number', min: 1, placeholder: USER_CART.enter_quantity_here }],
      buttons: [
        { text: SHARED.cancel, role: 'cancel' },
        { text: SHARED.done, handler: take },
      ],
    });
    return quantity;
  }
}
