import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import {
  IonButton,
  IonButtons,
  IonContent,
  IonHeader,
  IonIcon,
  IonItem,
  IonList,
  IonSearchbar,
  IonSpinner,
  IonTitle,
  IonToolbar,
  ModalController,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { StateCode } from '#domain/region/state-code';
import { visitBus } from '../../../bus/screen-bus.ts';
import { EmptyStateComponent } from '../../../components/empty-state/empty-state.component.ts';
import { ListFilterPipe } from '../../../components/lists/list-filter.pipe.ts';

/** Milliseconds after which states that are not there yet count as unreadable. */
const patience = 10_000;

/** A modal that gives back the state that was chosen, or nothing. */
@Component({
  selector: 'app-states-modal',
  imports: [
    EmptyStateComponent,
    FormsModule,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonList,
    IonSearchbar,
    IonSpinner,
    IonTitle,
    IonToolbar,
    ListFilterPipe,
    TranslatePipe,
  ],
  templateUrl: './states-modal.page.html',
  styleUrl: './states-modal.page.css',
})
export class StatesModalPage {
  protected readonly states = signal<readonly StateCode[]>([]);
  protected readonly searchState = signal('');
  protected readonly showLoader = signal(true);
  protected readonly isUnreadable = signal(false);

  private readonly bus = visitBus('states-modal-page');
  private readonly modals = inject(ModalController);

  ionViewWillEnter(): void {
    this.bus.on('admin-settings:publishStatesData', states => {
      this.states.set(states);
      this.showLoader.set(false);
      this.isUnreadable.set(false);
    });
    this.bus.on('requestFailed', request => {
      if (request === 'admin-settings:getStatesData') this.endWaiting();
    });
    this.ask();
  }

  protected ask(): void {
    this.isUnreadable.set(false);
    this.bus.publish('admin-settings:getStatesData');
    setTimeout(() => this.endWaiting(), patience);
  }

  /** States that are shown already stay. */
  private endWaiting(): void {
    this.isUnreadable.set(this.showLoader());
  }

  protected onClickState({ state, code }: StateCode): void {
    void this.modals.dismiss({ state, code });
  }

  protected closeModal(): void {
    void this.modals.dismiss();
  }
}
