import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  output,
} from '@angular/core';
import type { StoredImage } from '#domain/product/image';
import { IonIcon, IonItem } from '#app/platform/ionic';
import { IonItemOption, IonItemOptions, IonItemSliding, IonReorder } from '#app/platform/ionic-staff';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ActionSheets } from '#app/services/dialogs/action-sheets';
import { ImagePreloaderDirective } from '../../ui/images/image-preloader.directive.ts';
import { StatusChipComponent } from '../../ui/status-chip/status-chip.component.ts';
import { ResourceListComponent } from './resource-list.component.ts';

export interface RowAction {
  label: LabelKey;
  run: () => unknown;
  destructive?: boolean;
}

/**
 * One row of a resource list. Projected content, such as a switch or an amount, goes at the end;
 * content marked `badge` goes under the name, and content marked `leading` before it.
 */
@Component({
  selector: 'app-resource-row',
  imports: [
    ImagePreloaderDirective,
    IonIcon,
    IonItem,
    IonItemOption,
    IonItemOptions,
    IonItemSliding,
    IonReorder,
    StatusChipComponent,
    TranslatePipe,
  ],
  templateUrl: './resource-row.component.html',
  styleUrl: './resource-row.component.css',
  host: { role: 'listitem' },
})
export class ResourceRowComponent {
  readonly name = input.required<string>();
  readonly detail = input('');
  /** Leave unbound for a list without thumbnails. */
  readonly image = input<Partial<StoredImage> | null | undefined | false>(false);
  /** Shows an Active or Hidden badge. */
  readonly active = input<boolean>();
  /** Offered on swipe and behind the "more" button. */
  readonly actions = input<readonly RowAction[]>([]);
  readonly open = output();

  protected readonly list = inject(ResourceListComponent).list;
  protected readonly thumbnail = computed(() => {
    const image = this.image() || undefined;
    return image?.thumb || image?.url;
  });

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly actionSheets = inject(ActionSheets);
  private readonly injector = inject(Injector);
  private readonly labels = inject(LabelService);

  protected showActions(): Promise<void> {
    const buttons = this.actions().map(({ label, run, destructive }) => ({
      text: this.labels.get(label),
      role: destructive ? 'destructive' : undefined,
      handler: () => void run(),
    }));
    const cancel = { text: this.labels.get('SHARED.cancel'), role: 'cancel' };
    return this.actionSheets.present({ header: this.name(), buttons: [...buttons, cancel] });
  }

  /** Keyboard alternative to dragging. */
  protected moveBy(step: number, event: Event): void {
    event.preventDefault();
    const index = [...this.host.parentElement!.children].indexOf(this.host);
    void this.list().move?.(index, index + step);
    // Moving an element in the DOM drops its focus.
    afterNextRender(() => (event.target as HTMLElement).focus(), { injector: this.injector });
  }
}
