import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
} from '@angular/core';
import { roadDistance } from '#domain/config/country';
import type { DrivingRoute } from '#domain/places/directions';
import type { LatLng } from '#domain/places/geocoding';
import { MapComponent, type Pin } from '#app/components/ui/map/map.component';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonIcon, IonSpinner } from '#app/platform/ionic';
import { TimeFormat } from '#app/platform/labels/time-format';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { MapsService } from '#app/services/maps/maps.service';
import { ShopConnections } from '#app/services/shared/shop-connections';

const toTuple = ({ lat, lng }: LatLng): Pin['at'] => [lat, lng];

/**
 * A map with a delivery agent, a destination and the driving route between them, which is requested again for every
 * new `position`. Below the map are the remaining time and distance, or a message. Fills the height of its container.
 * A shop without a map provider shows only that text.
 */
@Component({
  selector: 'app-route-map',
  imports: [IonButton, IonIcon, IonSpinner, MapComponent, TranslatePipe],
  templateUrl: './route-map.component.html',
  styleUrl: './route-map.component.css',
})
export class RouteMapComponent {
  readonly destination = input<LatLng>();
  /** The agent's position. */
  readonly position = input<LatLng>();
  /** Where the map starts, if not at the destination. */
  readonly center = input<LatLng>();
  readonly zoom = input(15);
  /** Shown until the first position arrives. */
  readonly waitingText = input('');
  /** Replaces the time and distance. Projected content, such as a retry button, follows it. */
  readonly message = input('');
  /** No road leads to the destination. */
  readonly unreachable = output();

  protected readonly connections = inject(ShopConnections);
  private readonly config = inject(ConfigService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly format = inject(TimeFormat);
  private readonly maps = inject(MapsService);

  /** The last position that has a response. The marker and the route change together. */
  protected readonly progress = signal<{ position: LatLng; route?: DrivingRoute } | undefined>(undefined);
  /** The last route. It stays on the map while a newer one is not available, e.g. without a connection. */
  protected readonly path = signal<Pin['at'][]>([]);
  protected readonly mapCenter = computed(() => {
    const center = this.center() ?? this.destination() ?? this.position();
    return center && toTuple(center);
  });
  protected readonly pins = computed(() => {
    const { deliveryBikeurl, destinationMarkerUrl } = this.config.environment;
    const [destination, progress] = [this.destination(), this.progress()];
    const pins: Pin[] = [];
    if (destination)
      pins.push({ id: 'destination', at: toTuple(destination), image: destinationMarkerUrl, size: 30 });
    // The start of the route is on a road, which a GPS position often misses.
    const agent = progress?.route?.path[0] ?? progress?.position;
    if (agent) pins.push({ id: 'agent', at: toTuple(agent), image: deliveryBikeurl, size: 40 });
    return pins;
  });
  protected readonly pointsInView = computed(() =>
    this.progress() ? [...this.path(), ...this.pins().map(({ at }) => at)] : [],
  );
  protected readonly remaining = computed(() => {
    const route = this.progress()?.route;
    if (!route) return undefined;
    const { value, unit } = roadDistance(route.distanceMeters, this.config.environment);
    return {
      time: this.format.duration(Math.max(1, Math.round(route.durationSeconds / 60)), 'minute'),
      distance: this.format.distance(value, unit),
    };
  });

  protected readonly isRetrying = signal(false);
  private lastRequestId = 0;
  private shownRequestId = 0;

  constructor() {
    void this.connections.load();
    effect(() => {
      const [position, destination] = [this.position(), this.destination()];
      untracked(() => void this.showRoute(position, destination));
    });
  }

  protected async retry(): Promise<void> {
    this.isRetrying.set(true);
    await this.showRoute(this.position(), this.destination());
    this.isRetrying.set(false);
  }

  private async showRoute(position: LatLng | undefined, destination: LatLng | undefined): Promise<void> {
    const requestId = ++this.lastRequestId;
    const response = await (position && destination && this.maps.getDirections(position, destination));
    if (requestId < this.shownRequestId) return; // overtaken by the response for a newer position
    this.shownRequestId = requestId;
    this.progress.set(
      position && { position, route: response?.status === 'OK' ? response.route : undefined },
    );
    if (response?.status === 'OK') this.path.set(response.route.path.map(toTuple));
    else if (response?.status !== 'UNKNOWN_ERROR') this.path.set([]);
    if (response?.status === 'ZERO_RESULTS' && !this.destroyRef.destroyed) this.unreachable.emit();
  }
}
