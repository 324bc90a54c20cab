import { Component, computed, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import type { StateCode } from '#domain/region/state-code';
import { activePageBus } from '#app/bus/screen-bus';
import { ListFilterPipe } from '#app/components/ui/pipes/list-filter.pipe';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { IonContent, IonIcon, IonItem, IonList, IonToolbar } from '#app/platform/ionic';
import { IonSearchbar } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** A modal that returns the selected state, or undefined when cancelled. */
@Component({
  selector: 'app-states-modal',
  imports: [
    FormsModule,
    IonContent,
    IonIcon,
    IonItem,
    IonList,
    IonSearchbar,
    IonToolbar,
    ListFilterPipe,
    ModalHeaderComponent,
    TranslatePipe,
    LoadingStateComponent,
  ],
  templateUrl: './states-modal.page.html',
})
export default class StatesModalPage {
  protected readonly states = signal<readonly StateCode[]>([]);
  protected readonly searchState = signal('');
  protected readonly showLoader = signal(true);
  /** In a shop without a list of states, any name will do. */
  protected readonly typedState = computed(() => (this.states().length ? '' : this.searchState().trim()));

  private readonly bus = activePageBus('states-modal-page');
  private readonly closeModal = modalCloser();

  ionViewWillEnter(): void {
    this.bus.on('admin-settings:publishStatesData', states => {
      this.states.set(states);
      this.showLoader.set(false);
    });
    this.getStatesData();
  }

  protected getStatesData(): void {
    this.bus.publish('admin-settings:getStatesData');
  }

  protected onClickState({ state, code }: StateCode): void {
    void this.closeModal({ state, code });
  }
}
