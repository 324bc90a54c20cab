import {
  afterNextRender,
  booleanAttribute,
  Component,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import Squire from 'squire-rte';
import { toSafeExternalUrl } from '#domain/links/external-url';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { cleanFragment } from '../../ui/rich-text/clean-html.ts';
import { FieldComponent, FieldControl, InputDirective } from './field.component.ts';

/** `icon` is an SVG path on a 20 x 20 grid. */
const formats = [
  {
    tag: 'B',
    label: 'bold',
    on: 'bold',
    off: 'removeBold',
    icon: 'M6 4h5a3 3 0 0 1 0 6H6zM6 10h6a3 3 0 0 1 0 6H6z',
  },
  { tag: 'I', label: 'italic', on: 'italic', off: 'removeItalic', icon: 'M9 4h6M5 16h6M12 4 8 16' },
  {
    tag: 'U',
    label: 'underline',
    on: 'underline',
    off: 'removeUnderline',
    icon: 'M6 3v6a4 4 0 0 0 8 0V3M5 17h10',
  },
  {
    tag: 'OL',
    label: 'numbered_list',
    on: 'makeOrderedList',
    off: 'removeList',
    icon: 'M9 5h8M9 10h8M9 15h8M3 4l1.5-1v5M3 12h2.5v2L3 17h3',
  },
  {
    tag: 'UL',
    label: 'bulleted_list',
    on: 'makeUnorderedList',
    off: 'removeList',
    icon: 'M8 5h9M8 10h9M8 15h9M3 5h1M3 10h1M3 15h1',
  },
] as const;

const alignments = [
  { side: 'left', icon: 'M3 4h14M3 8h8M3 12h14M3 16h8' },
  { side: 'center', icon: 'M3 4h14M6 8h8M3 12h14M6 16h8' },
  { side: 'right', icon: 'M3 4h14M9 8h8M3 12h14M9 16h8' },
  { side: 'justify', icon: 'M3 4h14M3 8h14M3 12h14M3 16h14' },
] as const;

const LINK_ICON = 'M8 6H6a4 4 0 0 0 0 8h2M12 6h2a4 4 0 0 1 0 8h-2';

/** Formatted text. The value is sanitized HTML, or '' when empty. */
@Component({
  selector: 'app-rich-text-field',
  imports: [FieldComponent, InputDirective, TranslatePipe],
  templateUrl: './rich-text-field.component.html',
  styleUrls: ['./field.css', './rich-text-field.component.css'],
  host: { class: 'full', '[class.long]': 'long()' },
})
export class RichTextFieldComponent extends FieldControl implements FormValueControl<string> {
  readonly value = model('');
  /** For a text that fills its page: a tall editor, with buttons for links, undo and redo. */
  readonly long = input(false, { transform: booleanAttribute });

  protected readonly formats = formats;
  protected readonly alignments = alignments;
  protected readonly activeTags = signal<string[]>([]);
  protected readonly squire = signal<Squire | undefined>(undefined);
  protected readonly commands = [
    { label: 'link', run: () => this.addLink(), icon: `${LINK_ICON}M7 10h6` },
    { label: 'unlink', run: () => this.squire()?.removeLink(), icon: `${LINK_ICON}M4 3l12 14` },
    { label: 'undo', run: () => this.squire()?.undo(), icon: 'M7 4 3 8l4 4M3 8h10a4 4 0 0 1 0 8H9' },
    { label: 'redo', run: () => this.squire()?.redo(), icon: 'M13 4l4 4-4 4M17 8H7a4 4 0 0 0 0 8h4' },
  ] as const;
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly area = viewChild.required<ElementRef<HTMLElement>>('area');
  private displayed: string | undefined;

  constructor() {
    super();
    afterNextRender(() => this.squire.set(this.createEditor()));
    inject(DestroyRef).onDestroy(() => this.squire()?.destroy());
    effect(() => {
      const [squire, html] = [this.squire(), this.value()];
      // Setting the user's own input again would move the cursor.
      if (squire && html !== this.displayed) squire.setHTML((this.displayed = html));
    });
  }

  protected toggle({ tag, on, off }: (typeof formats)[number]): void {
    const squire = this.squire();
    squire?.[squire.hasFormat(tag) ? off : on]();
  }

  protected setBlock(select: HTMLSelectElement): void {
    this.squire()?.modifyBlocks(fragment => {
      for (const block of fragment.querySelectorAll<HTMLElement>('p, h1, h2, h3')) {
        const replacement = document.createElement(select.value);
        replacement.style.cssText = block.style.cssText;
        replacement.append(...block.childNodes);
        block.replaceWith(replacement);
      }
      return fragment;
    });
    select.value = '';
  }

  protected setSize(select: HTMLSelectElement): void {
    this.squire()?.setFontSize(select.value);
    select.value = '';
  }

  private async addLink(): Promise<void> {
    let url: string | undefined;
    await this.dialogs.presentDialog({
      header: this.labels.get('ADMIN_KIT.link'),
      inputs: [{ name: 'link', type: 'url', placeholder: 'https://' }],
      buttons: [
        { text: this.labels.get('SHARED.cancel'), role: 'cancel' },
        {
          text: this.labels.get('SHARED.add'),
          handler: ({ link }: { link: string }) => !!(url = toSafeExternalUrl(link)),
        },
      ],
    });
    if (url) this.squire()?.makeLink(url);
  }

  private createEditor(): Squire {
    const area = this.area().nativeElement;
    const squire = new Squire(area, { blockTag: 'P', sanitizeToDOMFragment: cleanFragment });
    squire.addEventListener('input', () => {
      this.displayed = area.textContent.trim() || area.querySelector('img') ? squire.getHTML() : '';
      this.value.set(this.displayed);
    });
    // What is copied from a dark page is white, and no button of the toolbar could make it legible.
    squire.addEventListener('willPaste', event => {
      const { fragment } = (event as CustomEvent<{ fragment?: DocumentFragment }>).detail;
      for (const { style } of fragment?.querySelectorAll<HTMLElement>('[style]') ?? [])
        for (const color of ['color', 'background-color']) style.removeProperty(color);
    });
    const updateToolbar = () =>
      this.activeTags.set(formats.map(({ tag }) => tag).filter(tag => squire.hasFormat(tag)));
    for (const event of ['pathChange', 'select', 'input']) squire.addEventListener(event, updateToolbar);
    return squire;
  }
}
