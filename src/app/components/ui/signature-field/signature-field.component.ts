import {
  afterNextRender,
  Component,
  DestroyRef,
  effect,
  inject,
  model,
  viewChild,
  type ElementRef,
} from '@angular/core';
import SignaturePad from 'signature_pad';

const WIDTH_PX = 300;
const HEIGHT_PX = 200;

/** A field to sign in. Its value is a PNG data URL, empty while nothing is drawn. Setting it to empty clears the field. */
@Component({
  selector: 'app-signature-field',
  host: { role: 'img' },
  template: `
    <canvas #canvas [style.width.px]="width" [style.height.px]="height"></canvas>
  `,
  styles: `
    canvas {
      display: block;
      border-radius: var(--radius-m);
      outline: 1px dashed var(--color-outline);
    }
  `,
})
export class SignatureFieldComponent {
  readonly signature = model('');

  protected readonly width = WIDTH_PX;
  protected readonly height = HEIGHT_PX;

  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  private pad: SignaturePad | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.pad?.off());
    afterNextRender(() => {
      const canvas = this.canvas().nativeElement;
      canvas.width = WIDTH_PX * devicePixelRatio;
      canvas.height = HEIGHT_PX * devicePixelRatio;
      canvas.getContext('2d')?.scale(devicePixelRatio, devicePixelRatio);
      const pad = new SignaturePad(canvas, { minWidth: 1.5, maxWidth: 1.5, backgroundColor: 'white' });
      pad.addEventListener('endStroke', () => this.signature.set(pad.toDataURL()));
      this.pad = pad;
    });
    effect(() => {
      if (!this.signature()) this.pad?.clear();
    });
  }
}
