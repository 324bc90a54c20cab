import { inject, Service } from '@angular/core';
import type { Write } from '#domain/cloud/protocol';
import { newestFirst, type Query } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { GeocodingResponse } from '#domain/places/geocoding';
import type { Address } from '#domain/user/address';
import type { User } from '#domain/user/user';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { CurrentUser } from './current-user.ts';

const onlyMarked: Query = { where: [['defaultAddress', '==', true]] };

/**
 * The address book of the person who is signed in. Copies of its default stand in the person's record, and on the
 * phone for the checkout.
 */
@Service()
export class UserAddresses {
  private readonly bus = serviceBus('user-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly person = inject(CurrentUser);
  private readonly store = inject(LocalStore);
  private book: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('user:getAllSavedAddresses', () => this.getAllSavedAddresses());
    bus.on('user:saveNewAddress', (address, type) => this.saveNewAddress(address, type));
    bus.on('user:editSavedAddress', (address, type) => this.editSavedAddress(address, type));
    bus.on('user:deleteAddress', address => this.deleteAddress(address));
    bus.on('user:getAddressFromLatLng', (lat, lng) => this.getAddressFromLatLng(lat, lng));
    bus.on('auth:signedOut', () => this.book?.stop());
  }

  private getAllSavedAddresses(): void {
    this.book?.stop();
    this.book = this.documents.watch<Address>(this.path(), newestFirst('createdAt'), addresses =>
      this.bus.publish('user:publishAllSavedAddresses', addresses),
    );
  }

  private async saveNewAddress(address: Address, type: string | undefined): Promise<void> {
    const id = this.documents.newId();
    await this.keep({ kind: 'set', path: this.path(id), data: address }, { ...address, id }, type);
    this.bus.publish('user:newAddressSaved');
  }

  private async editSavedAddress(address: WithId<Address>, type: string | undefined): Promise<void> {
    await this.keep({ kind: 'update', path: this.path(address.id), data: { ...address } }, address, type);
    this.bus.publish('user:addressEditSuccess');
  }

  /** Copies of an address never keep its old text: parcels would go there. */
  private async keep(write: Write, address: WithId<Address>, type: string | undefined): Promise<void> {
    const isDefault = address.defaultAddress && type !== 'billing';
    const isCopied = isDefault || (await this.isCopied(address));
    await this.documents.batch([
      write,
      ...(isDefault ? await this.unmarkingAllBut(address) : []),
      ...(isCopied ? [this.copying(address)] : []),
    ]);
    const delivery = await this.store.get('userDefaultAddress');
    const billing = await this.store.get('userBillingAddress');
    if (isDefault || delivery?.id === address.id) await this.store.set('userDefaultAddress', address);
    if (type === 'billing' || billing?.id === address.id) await this.store.set('userBillingAddress', address);
  }

  private async unmarkingAllBut(address: WithId<Address>): Promise<Write[]> {
    const marked = await this.documents.list<Address>(this.path(), onlyMarked);
    return marked
      .filter(({ id }) => id !== address.id)
      .map(({ id }) => ({ kind: 'update', path: this.path(id), data: { defaultAddress: false } }));
  }

  /** After the default, the address that was saved last takes its place. */
  private async deleteAddress(address: WithId<Address>): Promise<void> {
    const deletion: Write = { kind: 'delete', path: this.path(address.id) };
    if (address.defaultAddress) {
      const saved = await this.documents.list<Address>(this.path(), newestFirst('createdAt'));
      const latest = saved.find(({ id }) => id !== address.id);
      const next = latest ? { ...latest, defaultAddress: true } : null;
      const mark: Write[] = next
        ? [{ kind: 'update', path: this.path(next.id), data: { defaultAddress: true } }]
        : [];
      await this.documents.batch([deletion, ...mark, this.copying(next)]);
      await this.store.set('userDefaultAddress', next);
    } else {
      await this.documents.batch([deletion]);
    }
    this.bus.publish('user:deleteAddressSuccess');
  }

  private async getAddressFromLatLng(lat: number, lng: number): Promise<void> {
    const answer = await this.errors.guard('user-service:getAddressFromLatLng', () =>
      this.functions.call<GeocodingResponse>('location-getAddressFromLatLng', { lat, lng }),
    );
    if (answer?.status === 'OK' && answer.success !== false)
      this.bus.publish('user:addressValueFromLatLng', answer);
    else this.bus.publish('user:errorInGettingAddress');
  }

  private async isCopied({ id }: WithId<Address>): Promise<boolean> {
    const user = await this.documents.read<User>(`users/${this.person.uid}`);
    return user?.defaultAddress?.id === id;
  }

  private copying(defaultAddress: WithId<Address> | null): Write {
    return { kind: 'update', path: `users/${this.person.uid}`, data: { defaultAddress } };
  }

  private path(id?: string): string {
    const book = `users/${this.person.uid}/addresses`;
    return id ? `${book}/${id}` : book;
  }
}
