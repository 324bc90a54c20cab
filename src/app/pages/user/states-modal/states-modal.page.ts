import { Component, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonContent, IonIcon, IonItem, IonList, IonSearchbar, IonToolbar } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { StateCode } from '#domain/region/state-code';
import { visitBus } from '../../../bus/screen-bus.ts';
import { ListFilterPipe } from '../../../components/lists/list-filter.pipe.ts';
import { ModalHeaderComponent } from '../../../components/modal-header/modal-header.component.ts';
import { WaitingComponent } from '../../../components/waiting/waiting.component.ts';
import { modalCloser } from '../../../platform/navigation/modal-closer.ts';

/** A modal that gives back the state that was chosen, or nothing. */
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
    WaitingComponent,
  ],
  templateUrl: './states-modal.page.html',
  styleUrl: './states-modal.page.css',
})
export default class StatesModalPage {
  protected readonly states = signal<readonly StateCode[]>([]);
  protected readonly searchState = signal('');
  protected readonly showLoader = signal(true);

  private readonly bus = visitBus('states-modal-page');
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
