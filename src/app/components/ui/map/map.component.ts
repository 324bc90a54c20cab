import {
  Component,
  DestroyRef,
  ElementRef,
  ViewEncapsulation,
  afterNextRender,
  effect,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { endpoints } from '#domain/cloud/protocol';
import { BACKEND_URL } from '#app/platform/cloud/backend-url';
import { ConfigService } from '#app/platform/config/config.service';
import {
  type LatLngTuple,
  Map as LeafletMap,
  Marker,
  icon,
  marker,
  polyline,
  tileLayer,
} from 'leaflet/dist/leaflet-src.esm.js';

export interface Pin {
  id: string;
  at: LatLngTuple;
  image: string;
  /** In pixels; the pin's point is the middle of its lower edge. */
  size: number;
  /** Stands in bold above the text, which opens above the pin. */
  heading?: string;
  text?: string;
  draggable?: boolean;
  /** Falls onto the map when it first appears. */
  dropsIn?: boolean;
}

export interface MovedPin {
  id: string;
  at: LatLngTuple;
}

/** A map with pins and one route, which follow their inputs. It fills the height of what holds it. */
@Component({
  selector: 'app-map-view',
  // Leaflet draws its own elements, and those do not carry Angular's style mark.
  encapsulation: ViewEncapsulation.None,
  template: '<div #box class="map-box"></div>',
  styles: `
    @import 'leaflet/dist/leaflet.css';

    app-map-view {
      display: block;
      block-size: 100%;
      direction: ltr; /* Leaflet places its tiles from the left in every language */
    }
    .map-box {
      z-index: 0;
      block-size: 100%;
      background: #eef1ec;
      font: inherit;
    }
    .map-box b {
      display: block;
    }
    @media (prefers-reduced-motion: no-preference) {
      /* Leaflet itself places the pin with "transform". */
      .drops-in {
        animation: drop-in 0.5s cubic-bezier(0.3, 0, 0.6, 1);
      }
    }
    @keyframes drop-in {
      from {
        translate: 0 -60vh;
      }
    }
  `,
})
export class MapComponent {
  readonly centre = input.required<LatLngTuple>();
  readonly zoom = input(15);
  readonly pins = input<Pin[]>([]);
  readonly route = input<LatLngTuple[]>([]);
  /** Put the new place into `pins`, or the pin jumps back with their next change. */
  readonly pinMoved = output<MovedPin>();

  private readonly config = inject(ConfigService);
  private readonly ownTiles = `${inject(BACKEND_URL)}${endpoints.map}{z}/{x}/{y}.svg`;
  private readonly box = viewChild.required<ElementRef<HTMLElement>>('box');
  private readonly map = signal<LeafletMap | undefined>(undefined);
  private readonly markers = new Map<string, Marker>();

  constructor() {
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const map = this.createMap();
      // In a modal the map starts without a width, and would load a single tile.
      const resizing = new ResizeObserver(() => map.invalidateSize());
      resizing.observe(this.box().nativeElement);
      destroyRef.onDestroy(() => {
        resizing.disconnect();
        map.remove();
      });
      this.map.set(map);
    });
    effect(onCleanup => {
      const map = this.map();
      if (!map || !this.route().length) return;
      const line = polyline(this.route(), { color: '#2b62c9', weight: 5 }).addTo(map);
      map.fitBounds(line.getBounds(), { animate: false, padding: [30, 30] });
      onCleanup(() => line.remove());
    });
    // After the route, which moves the map: an opened text must end up inside it.
    effect(() => {
      const map = this.map();
      if (map) this.showPins(map, this.pins());
    });
  }

  private createMap(): LeafletMap {
    const map = new LeafletMap(this.box().nativeElement, {
      center: this.centre(),
      zoom: this.zoom(),
      scrollWheelZoom: false,
      zoomControl: false,
    });
    map.attributionControl.setPrefix(false);
    const { mapTiles, mapCredit } = this.config.environment;
    tileLayer(mapTiles || this.ownTiles, { maxZoom: 19, attribution: mapCredit }).addTo(map);
    return map;
  }

  private showPins(map: LeafletMap, pins: Pin[]): void {
    for (const [id, gone] of this.markers) {
      if (pins.some(pin => pin.id === id)) continue;
      gone.remove();
      this.markers.delete(id);
    }
    for (const pin of pins) {
      const shown = this.markers.get(pin.id);
      if (shown) shown.setLatLng(pin.at);
      else this.markers.set(pin.id, this.addMarker(map, pin));
    }
  }

  private addMarker(
    map: LeafletMap,
    { id, at, image, size, heading, text, draggable, dropsIn }: Pin,
  ): Marker {
    const added = marker(at, {
      alt: text ?? '',
      draggable,
      interactive: !!text || draggable,
      keyboard: !!text,
      icon: icon({
        iconUrl: image,
        className: dropsIn ? 'drops-in' : '',
        iconSize: [size, size],
        iconAnchor: [size / 2, size],
        popupAnchor: [0, -size],
      }),
    }).addTo(map);
    added.on('dragend', () => {
      const { lat, lng } = added.getLatLng();
      this.pinMoved.emit({ id, at: [lat, lng] });
    });
    if (text) added.bindPopup(explained(text, heading), { closeButton: false }).openPopup();
    return added;
  }
}

/** A popup takes a string for HTML, and people write these texts. */
function explained(text: string, heading = ''): HTMLElement {
  const element = document.createElement('div');
  const bold = document.createElement('b');
  bold.textContent = heading;
  element.append(bold, text);
  return element;
}
