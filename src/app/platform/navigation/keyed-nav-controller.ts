import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '../ionic.ts';

type Url = Parameters<NavController['navigateForward']>[0];
type Options = Parameters<NavController['navigateForward']>[1];

/**
 * Ionic keeps one page for each address. Somebody who goes from a product to the cart, and there to another product,
 * would be back on the first page, with the cart gone. So each thing that a screen is opened for has an address of its
 * own, and so has the same thing when it is opened from elsewhere.
 */
@Injectable()
export class KeyedNavController extends NavController {
  private readonly here = inject(Router);

  override navigateForward(url: Url, options?: Options): Promise<boolean> {
    const of = typeof url === 'string' && !url.includes('/') && idIn(options?.state);
    if (!of) return super.navigateForward(url, options);
    if (this.isOpen(url, of)) return Promise.resolve(true); // the second of two quick taps
    return super.navigateForward([url, { of, from: this.place() }], options);
  }

  private isOpen(url: string, of: string): boolean {
    return this.here.url.startsWith(`${this.here.createUrlTree([`/${url}`, { of }])};from=`);
  }

  /** The kind of the open page: "user-cart" of "/user-cart", and "shop" of "/shop;of=fruit". */
  private place(): string {
    return this.here.url.split(/[;?]/)[0]!.split('/').at(-1)!;
  }
}

/** What the screen is about: its `productId`, `categoryId`, `orderId` and the like. */
function idIn(state: object = {}): string | undefined {
  const [, id] = Object.entries(state).find(([name, value]) => name.endsWith('Id') && value) ?? [];
  return id && String(id);
}
