import {
  booleanAttribute,
  Component,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
} from '@angular/core';
import type { LatLng } from '#domain/places/geocoding';
import { mapsDirectionsUrl } from '#domain/places/maps-directions';
import { ConfigService } from '#app/platform/config/config.service';
import { BackgroundLocation } from '#app/platform/device/background-location';
import { DeviceLocation } from '#app/platform/device/device-location';
import { ExternalBrowser } from '#app/platform/device/external-browser';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ErrorLog } from '#app/platform/log/error-log';
import { RouteMapComponent } from '../route-map/route-map.component.ts';

/** Why navigation has stopped. Each is also the key of its label. */
type Failure = 'error_getting_location' | 'invalid_address';

/**
 * Guides a delivery agent from the device's position to a destination. Goes into `<ion-content [scrollY]="false">`:
 * `<app-navigation-map labelSection="PICKUP_NAVIGATION" [destination]="drop" [active]="isPageActive()" />`.
 */
@Component({
  selector: 'app-navigation-map',
  imports: [IonButton, IonIcon, RouteMapComponent, TranslatePipe],
  host: { '(document:visibilitychange)': 'retryAfterSettings()' },
  template: `
    <app-route-map
      [destination]="destination()"
      [center]="center()"
      [position]="position()"
      [waitingText]="label('initializing_map') | translate"
      [message]="stopReason() ? (label(stopReason()!) | translate) : ''"
      (unreachable)="failure.set('invalid_address')"
    >
      @if (isRefusedForGood()) {
        <ion-button size="small" fill="outline" (click)="backgroundLocation.openSettings()">
          {{ 'SHARED.open_settings' | translate }}
        </ion-button>
      } @else if (failure()) {
        <ion-button size="small" fill="outline" (click)="failure.set(undefined)">
          {{ 'SHARED.retry' | translate }}
        </ion-button>
      }
    </app-route-map>
    @if (destination(); as destination) {
      <ion-button class="open-maps" shape="round" fill="outline" (click)="openGoogleMaps(destination)">
        <ion-icon slot="start" name="location" aria-hidden="true" />
        {{ label('open_in_google_maps') | translate }}
      </ion-button>
    }
  `,
  styles: `
    :host {
      position: relative;
      display: block;
      block-size: 100%;
    }
    .open-maps {
      --box-shadow: var(--shadow-high);
      position: absolute;
      inset: var(--space-m) 0 auto;
      inline-size: fit-content;
      margin: 0 auto;
    }
  `,
})
export class NavigationMapComponent {
  readonly labelSection = input.required<'DELIVERY_NAVIGATION' | 'PICKUP_NAVIGATION'>();
  readonly destination = input.required<LatLng | undefined>();
  /** The position is read only while this is true. Ionic keeps covered pages alive, so the page has to tell. */
  readonly active = input.required<boolean>();
  /** Where the map starts, if not at the destination. */
  readonly center = input<LatLng>();
  /** On a phone, goes on emitting `located` while the app is in the background. */
  readonly trackInBackground = input(false, { transform: booleanAttribute });
  /** The device's position, once per `timeToUpdateAgentLocation`. */
  readonly located = output<LatLng>();

  protected readonly backgroundLocation = inject(BackgroundLocation);
  private readonly browser = inject(ExternalBrowser);
  private readonly config = inject(ConfigService);
  private readonly deviceLocation = inject(DeviceLocation);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);

  protected readonly position = signal<LatLng | undefined>(undefined);
  protected readonly failure = signal<Failure | undefined>(undefined);
  protected readonly isRefusedForGood = signal(false);
  protected readonly stopReason = computed(() => (this.destination() ? this.failure() : 'invalid_address'));

  constructor() {
    effect(onCleanup => {
      if (this.active() && !this.stopReason()) onCleanup(untracked(() => this.startNavigating()));
    });
  }

  /** Returns a label of the page's section. */
  protected label<K extends Failure | 'initializing_map' | 'open_in_google_maps'>(key: K) {
    return `${this.labelSection()}.${key}` as const;
  }

  protected retryAfterSettings(): void {
    if (document.hidden || !this.isRefusedForGood()) return;
    this.isRefusedForGood.set(false);
    this.failure.set(undefined);
  }

  protected openGoogleMaps(destination: LatLng): void {
    this.browser.open(mapsDirectionsUrl(destination, this.position()));
  }

  /** Returns the function that stops it. */
  private startNavigating(): () => void {
    const intervalMs = this.config.environment.timeToUpdateAgentLocation;
    let isStopped = false;
    let stopBackgroundWatch: (() => void) | undefined;

    const readPosition = async () => {
      // A hidden app gets no position this way, and the failure would also end the background watch.
      if (document.hidden) return;
      const position = await this.errors.guard('navigation-map:readPosition', () =>
        this.deviceLocation.read(),
      );
      if (isStopped) return;
      if (!position) {
        if (document.hidden) return;
        this.isRefusedForGood.set(await this.deviceLocation.isRefusedForGood());
        return this.failure.set('error_getting_location');
      }
      this.position.set(position);
      this.located.emit(position);
      // Starts after the first position, so that the two plugins do not ask for permission at the same time.
      if (this.trackInBackground()) stopBackgroundWatch ??= this.watchInBackground(intervalMs);
    };

    void readPosition();
    const timer = setInterval(() => void readPosition(), intervalMs);
    return () => {
      isStopped = true;
      clearInterval(timer);
      stopBackgroundWatch?.();
    };
  }

  private watchInBackground(intervalMs: number): () => void {
    const { header_text: title, sharing_location: message } = this.labels.labels.DELIVERY_NAVIGATION;
    let emittedAt = 0;
    return this.backgroundLocation.watch({ title, message }, position => {
      // Throttled, because each position costs every open tracking map a directions request.
      if (!document.hidden || Date.now() - emittedAt < intervalMs) return;
      emittedAt = Date.now();
      this.located.emit(position);
    });
  }
}
