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
  /** In pixels. The pin is anchored at the center of its bottom edge. */
  size: number;
  /** Bold heading above `text` in the pin's popup. */
  heading?: string;
  text?: string;
  draggable?: boolean;
  /** Plays a drop animation when the pin first appears. */
  dropsIn?: boolean;
}

interface MovedPin {
  id: string;
  at: LatLngTuple;
}

/** A map that shows the given pins and route. Fills the height of its container. */
@Component({
  selector: 'app-map-view',
  // Leaflet creates its own DOM elements, which lack Angular's style scoping attributes.
  encapsulation: ViewEncapsulation.None,
  template: '<div #box class="map-box"></div>',
  styles: `
    @import 'leaflet/dist/leaflet.css';

    app-map-view {
      display: block;
      block-size: 100%;
      direction: ltr; /* Leaflet positions tiles from the left, also in RTL languages */
    }
    .map-box {
      z-index: 0;
      block-size: 100%;
      background: #eef1ec;
      font: inherit;
    }
    /* Leaflet's layers cover the outline. */
    .map-box:focus-visible::after {
      content: '';
      position: absolute;
      z-index: 1000;
      inset: 0;
      border: 3px solid var(--brand-strong);
      pointer-events: none;
    }
    .route-line {
      stroke: var(--info);
    }
    .map-box b {
      display: block;
    }
    @media (prefers-reduced-motion: no-preference) {
      /* Animates "translate" because Leaflet positions the pin with "transform". */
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
  readonly center = input.required<LatLngTuple>();
  readonly zoom = input(15);
  readonly pins = input<Pin[]>([]);
  readonly route = input<LatLngTuple[]>([]);
  /** The map pans and zooms to these points whenever they or its size change. */
  readonly keepInView = input<LatLngTuple[]>([]);
  /** The parent must write the new position to `pins`, or the pin jumps back when they next change. */
  readonly pinMoved = output<MovedPin>();

  private readonly config = inject(ConfigService);
  private readonly backendTileUrl = `${inject(BACKEND_URL)}${endpoints.map}{z}/{x}/{y}.svg`;
  private readonly box = viewChild.required<ElementRef<HTMLElement>>('box');
  private readonly map = signal<LeafletMap | undefined>(undefined);
  private readonly markers = new Map<string, Marker>();

  constructor() {
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const map = this.createMap();
      // In a modal the map starts with zero width and would load only one tile.
      const resizeObserver = new ResizeObserver(() => {
        map.invalidateSize();
        this.fitView(map);
      });
      resizeObserver.observe(this.box().nativeElement);
      destroyRef.onDestroy(() => {
        resizeObserver.disconnect();
        map.remove();
      });
      this.map.set(map);
    });
    effect(onCleanup => {
      const map = this.map();
      if (!map || !this.route().length) return;
      const line = polyline(this.route(), { className: 'route-line', weight: 5 }).addTo(map);
      onCleanup(() => line.remove());
    });
    effect(() => {
      const map = this.map();
      if (map) this.fitView(map);
    });
    // Runs after the effect that pans the map, so that an open popup ends up in view.
    effect(() => {
      const map = this.map();
      if (map) this.showPins(map, this.pins());
    });
  }

  private createMap(): LeafletMap {
    const map = new LeafletMap(this.box().nativeElement, {
      center: this.center(),
      zoom: this.zoom(),
      scrollWheelZoom: false,
      zoomControl: false,
    });
    map.attributionControl.setPrefix(false);
    const { mapTiles, mapCredit } = this.config.environment;
    tileLayer(mapTiles || this.backendTileUrl, { maxZoom: 19, attribution: mapCredit }).addTo(map);
    return map;
  }

  private fitView(map: LeafletMap): void {
    const points = this.keepInView();
    if (!points.length || !map.getSize().y) return; // a covered page has no size
    // The top has room for a pin's image and for a button over the map.
    map.fitBounds(points, {
      animate: false,
      maxZoom: points.length > 1 ? 17 : this.zoom(),
      paddingTopLeft: [24, 110],
      paddingBottomRight: [24, 40],
    });
  }

  private showPins(map: LeafletMap, pins: Pin[]): void {
    for (const [id, stale] of this.markers) {
      if (pins.some(pin => pin.id === id)) continue;
      stale.remove();
      this.markers.delete(id);
    }
    for (const pin of pins) {
      const existing = this.markers.get(pin.id);
      if (existing) existing.setLatLng(pin.at);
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
    if (text) added.bindPopup(createPopupContent(text, heading), { closeButton: false }).openPopup();
    return added;
  }
}

/** Builds the popup from DOM nodes: Leaflet treats strings as HTML, and these texts are user input. */
function createPopupContent(text: string, heading = ''): HTMLElement {
  const element = document.createElement('div');
  const bold = document.createElement('b');
  bold.textContent = heading;
  element.append(bold, text);
  return element;
}
