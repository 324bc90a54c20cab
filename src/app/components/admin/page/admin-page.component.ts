import {
  booleanAttribute,
  Component,
  computed,
  contentChildren,
  ElementRef,
  inject,
  input,
  model,
  output,
  viewChild,
} from '@angular/core';
import { IonButton, IonContent, IonFooter, IonIcon, IonLabel, IonToolbar } from '#app/platform/ionic';
import { IonSearchbar, IonSegment, IonSegmentButton } from '#app/platform/ionic-lazy';
import type { LabelKey, LabelOrText } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { PageHeaderComponent } from '../../ui/page-header/page-header.component.ts';

/** One tab of an admin page. Inactive tabs stay rendered, so their fields keep input and errors. */
@Component({
  selector: 'app-tab',
  imports: [TranslatePipe],
  template: `
    <div role="tabpanel" [attr.aria-label]="label() | translate"><ng-content /></div>
  `,
  host: { '[hidden]': '!isActive()' },
})
export class TabComponent {
  readonly label = input.required<LabelKey>();
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly page = inject(AdminPageComponent);
  protected readonly isActive = computed((): boolean => this.page.tabs()[this.page.tab()] === this);
}

/** The frame of every staff screen and modal: header, search, tabs, a centered column and a sticky footer. */
@Component({
  selector: 'app-admin-page',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonLabel,
    IonSearchbar,
    IonSegment,
    IonSegmentButton,
    IonToolbar,
    PageHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './admin-page.component.html',
  styleUrl: './admin-page.component.css',
})
export class AdminPageComponent {
  readonly heading = input.required<LabelOrText>();
  /** Shows the menu button instead of the back button. */
  readonly menu = input(false, { transform: booleanAttribute });
  /** Shows a close button instead of the back button, for a page that opens as a modal. */
  readonly modal = input(false, { transform: booleanAttribute });
  /** Where Back leads when there is no history, e.g. after a reload. */
  readonly backTo = input('tabs');
  /** Shows a search box with this placeholder. */
  readonly searchLabel = input<LabelKey>();
  readonly search = model('');
  /** Shows the footer button that emits `add`. */
  readonly addLabel = input<LabelKey>();
  readonly add = output();
  /** Shows the footer button that emits `done`, for a modal that returns a result. */
  readonly doneLabel = input<LabelKey>();
  readonly done = output();
  /** Index of the active tab. */
  readonly tab = model(0);

  readonly tabs = contentChildren(TabComponent);
  protected readonly close = modalCloser();
  private readonly content = viewChild.required(IonContent);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Focuses the first invalid field, switching tabs if needed. */
  focusFirstError(): void {
    const field = this.host.querySelector<HTMLElement>('[aria-invalid=true]');
    if (!field) return;
    const tab = this.tabs().findIndex(({ element }) => element.contains(field));
    if (tab >= 0) this.tab.set(tab);
    requestAnimationFrame(() => {
      field.focus({ preventScroll: true });
      field.scrollIntoView({ block: 'center' });
    });
  }

  scrollToTop(): void {
    void this.content().scrollToTop();
  }

  protected selectTab(index: unknown): void {
    this.tab.set(Number(index));
    this.scrollToTop();
  }
}
