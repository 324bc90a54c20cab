/*
 * Keeps one draft color that starts from the inputs of the modal and is then changed field by
 * field, given a picked image, or replaced by a color from the library. The library is a separate
 * list, searched by name, and deleting from it leaves the draft alone.
 */
import { Component, ElementRef, inject, input, linkedSignal, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { ColorSwatch } from '#domain/variants/color-swatch';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { IonSearchbar } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { ImagePicker } from '#app/services/shared/image-picker';
import { ColorSwatchComponent } from './color-swatch.component.ts';

/** A modal that returns a color: one from the shop's library, or a name with an image. */
@Component({
  selector: 'app-colors-modal',
  imports: [ADMIN_KIT, ColorSwatchComponent, IonButton, IonIcon, IonSearchbar, TranslatePipe],
  templateUrl: './colors-modal.page.html',
  styleUrl: './colors-modal.page.css',
})
export default class ColorsModalPage {
  readonly name = input('');
  readonly image = input('');
  readonly code = input('');
  /** Whether the user may delete colors from the library, which all vendors share. */
  readonly canDelete = input(false);

  private readonly actions = inject(AdminActions);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly picker = inject(ImagePicker);

  protected readonly close = modalCloser();
  /**
   * Writable, but computed again from the inputs if one of them changes, which discards the edits
   * made so far.
   */
  protected readonly color = linkedSignal<ColorSwatch>(() => ({
    name: this.name(),
    image: this.image(),
    code: this.code(),
  }));
  protected readonly search = signal('');
  protected readonly library = new ResourceList({
    request: ['variants:getAllColors'],
    rows: 'variants:publishAllColors',
    search: this.search,
    searchIn: ({ name }) => name,
  });

  protected change(fields: Partial<ColorSwatch>): void {
    // Merges into a new object, so that fields not passed keep their value and the signal notifies
    // its readers.
    this.color.update(color => ({ ...color, ...fields }));
  }

  /**
   * Replaces the whole draft instead of merging. Picking { name: 'Red', code: '#f00' } gives an
   * empty image, so the image of the previous draft cannot stay behind.
   */
  protected selectColor({ name = '', image = '', code = '' }: Partial<ColorSwatch>): void {
    this.color.set({ name, image, code });
    void this.host.querySelector('ion-content')?.scrollToTop(200);
  }

  protected uploadColorImage(): Promise<void> {
    return this.picker.imageActionSheet(([image]) => this.change({ image }));
  }

  protected async deleteColor(color: WithId<ColorSwatch>): Promise<void> {
    // Taken before the request, while the color is still in the list. The search is by reference,
    // so the color must be an object from this list and not a copy.
    const index = this.library.all()!.indexOf(color);
    const deleted = await this.actions.send('variants:deleteColor', color.id, index);
    // Removes the row by id and not by the earlier index, because the list may have changed while
    // the request ran.
    if (this.actions.report(deleted))
      this.library.all.update(all => all?.filter(({ id }) => id !== color.id));
  }
}
