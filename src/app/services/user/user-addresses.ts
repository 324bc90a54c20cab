import { inject, Service } from '@angular/core';
import type { QueryOn } from '#domain/cloud/document-types';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Address } from '#domain/user/address';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { writes, type CheckedWrite } from '#app/platform/cloud/writes';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { CheckoutChoices } from '../order/checkout-choices.ts';
import { CurrentUser } from './current-user.ts';

const DEFAULT_ADDRESS_QUERY: QueryOn<`users/${string}/addresses`> = {
  where: [['defaultAddress', '==', true]],
};

export interface CheckoutAddresses {
  address: Address;
  billingAddress: Address;
}

/**
 * The signed-in user's address book. The default address is copied to the user document, and to local storage for
 * the checkout.
 */
@Service()
export class UserAddresses {
  private readonly bus = serviceBus('user-service');
  private readonly choices = inject(CheckoutChoices);
  private readonly documents = inject(Documents);
  private readonly currentUser = inject(CurrentUser);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(LocalStore);
  private subscription: LiveSubscription | undefined;
  /** A new address that was sent, but may not be stored. Saving it again reuses the id, so that it is stored once. */
  private unconfirmed: { id: string; content: string } | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('user:getAllSavedAddresses', () => this.getAllSavedAddresses());
    bus.on('user:saveNewAddress', (address, type) => this.saveNewAddress(address, type));
    bus.on('user:editSavedAddress', (address, type) => this.editSavedAddress(address, type));
    bus.on('user:deleteAddress', address => this.deleteAddress(address));
    bus.on('auth:signedOut', () => this.subscription?.stop());
  }

  /** Returns the addresses of the checkout. Without a billing address, the order is billed to the delivery address. */
  async getCheckoutAddresses(): Promise<CheckoutAddresses | undefined> {
    const address = this.choices.current().address ?? (await this.store.get('userDefaultAddress'));
    if (!address) return undefined;
    return { address, billingAddress: (await this.store.get('userBillingAddress')) ?? address };
  }

  /**
   * Updates the addresses that the checkout uses, which may have been changed or deleted here or on another device. The
   * default replaces a deleted delivery address. Resolves to whether one has changed. They stay if the read fails.
   */
  async refreshCheckout(): Promise<boolean> {
    const saved = await this.errors.guard('user-service:refreshCheckout', () =>
      this.documents.list(this.collection),
    );
    if (!saved) return false;
    const before = await this.getCheckoutAddresses();
    const findSame = (known: Address | null | undefined) => saved.find(({ id }) => id === known?.id);
    const home = findSame(await this.store.get('userDefaultAddress'));
    const marked = saved.find(({ defaultAddress }) => defaultAddress);
    await this.store.set('userDefaultAddress', home ?? marked ?? null);
    await this.store.set('userBillingAddress', findSame(await this.store.get('userBillingAddress')) ?? null);
    this.choices.current.update(choices => ({ ...choices, address: findSame(choices.address) }));
    return describeVersions(before) !== describeVersions(await this.getCheckoutAddresses());
  }

  private getAllSavedAddresses(): void {
    this.subscription?.stop();
    this.subscription = this.documents.watch(this.collection, newestFirst('createdAt'), addresses =>
      this.bus.publish('user:publishAllSavedAddresses', addresses),
    );
  }

  private async saveNewAddress(draft: Address, type: string | undefined): Promise<void> {
    const address = type === 'billing' ? { ...draft, defaultAddress: false } : draft;
    const path = this.collection;
    const content = JSON.stringify({ ...address, path, createdAt: undefined });
    const id = this.unconfirmed?.content === content ? this.unconfirmed.id : this.documents.newId();
    this.unconfirmed = { id, content };
    await this.save(writes.set(this.path(id), address), { ...address, id }, type);
    this.unconfirmed = undefined;
    this.bus.publish('user:newAddressSaved');
  }

  private async editSavedAddress(draft: WithId<Address>, type: string | undefined): Promise<void> {
    const address =
      type === 'billing' ? { ...draft, defaultAddress: await this.isUserDefault(draft) } : draft;
    // Not an update, which would fail if the address was deleted on another device.
    await this.save(writes.set(this.path(address.id), address), address, type);
    this.bus.publish('user:addressEditSuccess');
  }

  /** Writes the address and updates its copies; a stale copy would send deliveries to the old address. */
  private async save(write: CheckedWrite, address: WithId<Address>, type: string | undefined): Promise<void> {
    const isDefault = address.defaultAddress && type !== 'billing';
    const updatesUserCopy = isDefault || (await this.isUserDefault(address));
    await this.documents.batch([
      write,
      ...(isDefault ? await this.buildClearDefaultWrites(address) : []),
      ...(updatesUserCopy ? [this.buildUserDefaultWrite(address)] : []),
    ]);
    const delivery = await this.store.get('userDefaultAddress');
    const billing = await this.store.get('userBillingAddress');
    if (type === 'shipping') this.choices.update({ address });
    if (isDefault || delivery?.id === address.id) await this.store.set('userDefaultAddress', address);
    if (type === 'billing' || billing?.id === address.id) await this.store.set('userBillingAddress', address);
  }

  private async buildClearDefaultWrites(address: WithId<Address>): Promise<CheckedWrite[]> {
    const defaults = await this.documents.list(this.collection, DEFAULT_ADDRESS_QUERY);
    return defaults
      .filter(({ id }) => id !== address.id)
      .map(({ id }) => writes.update(this.path(id), { defaultAddress: false }));
  }

  /** If the default address is deleted, the most recently saved address becomes the default. */
  private async deleteAddress(address: WithId<Address>): Promise<void> {
    const deletion = writes.delete(this.path(address.id));
    // The copy of the default address is kept when its mark is removed.
    if (address.defaultAddress || (await this.isUserDefault(address))) {
      const saved = await this.documents.list(this.collection, newestFirst('createdAt'));
      const latest = saved.find(({ id }) => id !== address.id);
      const next = latest ? { ...latest, defaultAddress: true } : null;
      const setDefault = next ? [writes.update(this.path(next.id), { defaultAddress: true })] : [];
      await this.documents.batch([deletion, ...setDefault, this.buildUserDefaultWrite(next)]);
      await this.store.set('userDefaultAddress', next);
    } else {
      await this.documents.batch([deletion]);
    }
    await this.refreshCheckout();
    this.bus.publish('user:deleteAddressSuccess');
  }

  private async isUserDefault({ id }: WithId<Address>): Promise<boolean> {
    const user = await this.documents.read(`users/${this.currentUser.uid}`);
    return user?.defaultAddress?.id === id;
  }

  private buildUserDefaultWrite(defaultAddress: WithId<Address> | null): CheckedWrite {
    return writes.update(`users/${this.currentUser.uid}`, { defaultAddress });
  }

  private get collection() {
    return `users/${this.currentUser.uid}/addresses` as const;
  }

  private path(id: string) {
    return `${this.collection}/${id}` as const;
  }
}

const describeVersions = (addresses: CheckoutAddresses | undefined): string =>
  JSON.stringify(Object.values(addresses ?? {}).map(({ id, createdAt }: Address) => [id, +createdAt]));
