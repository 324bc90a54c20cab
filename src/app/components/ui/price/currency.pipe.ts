import { inject, Pipe, type PipeTransform } from '@angular/core';
import { MoneyFormat } from '#app/platform/labels/money-format';

/** An amount in the shop's currency. Impure, because the language can change while a page is open. */
@Pipe({ name: 'currency', pure: false })
export class CurrencyPipe implements PipeTransform {
  private readonly money = inject(MoneyFormat);

  transform(amount: number | string | null | undefined): string {
    return amount === null || amount === undefined || amount === '' ? '' : this.money.format(Number(amount));
  }
}
