import { inject, Service } from '@angular/core';
import { LabelService } from '#app/platform/labels/label.service';
import { Dialogs } from '#app/services/dialogs/dialogs';

/** A dialog for typing a quantity, which is faster than the stepper for large numbers. */
@Service()
export class QuantityPrompt {
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);

  /** Resolves to a positive integer, or to undefined if the user cancels. */
  async ask(texts?: { title: string; placeholder: string; invalid: string }): Promise<number | undefined> {
    const { SHARED, USER_CART } = this.labels.labels;
    let quantity: number | undefined;
    const submit = ({ qty }: { qty: string }) => {
      const parsed = Number.parseInt(qty, 10);
      if (parsed >= 1) quantity = parsed;
      else void this.dialogs.presentToast(texts?.invalid ?? USER_CART.enter_valid_qty, 2000, 'above-footer');
      return quantity !== undefined; // false keeps the dialog open
    };
    await this.dialogs.presentDialog({
      subHeader: texts?.title ?? USER_CART.enter_quantity,
      inputs: [
        {
          name: 'qty',
          type: 'number',
          min: 1,
          placeholder: texts?.placeholder ?? USER_CART.enter_quantity_here,
        },
      ],
      buttons: [
        { text: SHARED.cancel, role: 'cancel' },
        { text: SHARED.done, handler: submit },
      ],
    });
    return quantity;
  }
}
