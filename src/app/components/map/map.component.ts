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
  text?: string;
  draggable?: boolean;
}

export interface MovedPin {
  id: string;
  at: LatLngTuple;
}

/** A map with pins and one route, which follow their inputs. It fills the height of what holds it. */
@Component({
  selector: 'app-map',
  // Leaflet draws its own elements, and those do not carry Angular's style mark.
  encapsulation: ViewEncapsulation.None,
  template: '<div #box class="map-box"></div>',
  styles: `
    @import 'leaflet/dist/leaflet.css';

    app-map {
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
  `,
})
export class MapComponent {
  readonly centre = input.required<LatLngTuple>();
  readonly zoom = input(15);
  /** Address of the tiles, with {z}, {x} and {y}; without one the map shows its pins on plain ground. */
  readonly tiles = input('');
  /** Whose map it is: most makers of tiles ask to be named on it. */
  readonly credit = input('');
  readonly pins = input<Pin[]>([]);
  readonly route = input<LatLngTuple[]>([]);
  /** Put the new place into `pins`, or the pin jumps back with their next change. */
  readonly pinMoved = output<MovedPin>();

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
    if (this.tiles()) tileLayer(this.tiles(), { maxZoom: 19, attribution: this.credit() }).addTo(map);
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

  private addMarker(map: LeafletMap, { id, at, image, size, text, draggable }: Pin): Marker {
    const added = marker(at, {
      alt: text ?? '',
      draggable,
      interactive: !!text || draggable,
      keyboard: !!text,
      icon: icon({
        iconUrl: image,
        iconSize: [size, size],
        iconAnchor: [size / 2, size],
        popupAnchor: [0, -size],
      }),
    }).addTo(map);
    added.on('dragend', () => {
      const { lat, lng } = added.getLatLng();
      this.pinMoved.emit({ id, at: [lat, lng] });
    });
    if (text) added.bindPopup(asText(text), { closeButton: false }).openPopup();
    return added;
  }
}

/** A popup takes a string for HTML, and people write these texts. */
function asText(text: string): HTMLElement {
  const element = document.createElement('span');
  element.textContent = text;
  return element;
}
