import { Component, computed, inject, signal } from '@angular/core';
import { mapsDirectionsUrl } from '#domain/places/maps-directions';
import type { ContactSettings } from '#domain/settings/contact-settings';
import { readSettings } from '#domain/settings/read-settings';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { MapComponent, type Pin } from '#app/components/ui/map/map.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { Documents } from '#app/platform/cloud/documents';
import { ExternalBrowser } from '#app/platform/device/external-browser';
import { IonContent, IonIcon } from '#app/platform/ionic';
import { IonCard } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { ContactFormComponent } from './contact-form.component.ts';

/** The shop's location and contact details, and a form to write to it. */
@Component({
  selector: 'app-contact',
  imports: [
    ContactFormComponent,
    IonCard,
    IonContent,
    IonIcon,
    LoadingStateComponent,
    MapComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './contact.page.html',
  styleUrl: './contact.page.css',
})
export default class ContactPage {
  protected readonly connections = inject(ShopConnections);
  /** Undefined while loading. */
  protected readonly pageData = signal<ContactSettings | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  protected readonly pin = computed((): Pin | undefined => {
    const location = this.pageData()?.location;
    if (!location?.active) return undefined;
    const { lat, lng } = location;
    const image = 'assets/img/map-marker.png';
    return { id: 'shop', at: [lat, lng], image, size: 36, text: this.storeName(), dropsIn: true };
  });

  private readonly browser = inject(ExternalBrowser);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly store = inject(LocalStore);
  private readonly storeName = signal('');

  ionViewWillEnter(): Promise<void> {
    void this.connections.load();
    return this.load();
  }

  protected async load(): Promise<void> {
    this.hasFailed.set(false);
    const isLoaded = await this.errors.succeeds('contact-page:load', async () => {
      const settings = await readSettings(this.documents, 'settings/contactUs');
      this.storeName.set((await this.store.get('storeInfo'))?.storeName ?? '');
      this.pageData.set(settings);
    });
    this.hasFailed.set(!isLoaded);
  }

  protected openGoogleMaps(address: string): void {
    this.browser.open(mapsDirectionsUrl(address));
  }

  protected call(phoneNo: string): void {
    this.browser.open(`tel:${phoneNo}`);
  }
}
