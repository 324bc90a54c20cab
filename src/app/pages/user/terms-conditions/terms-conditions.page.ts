import { Component, inject } from '@angular/core';
import {
  IonCard,
  IonCardContent,
  IonContent,
  IonFooter,
  IonHeader,
  IonIcon,
  IonTitle,
  IonToolbar,
  NavController,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { visitBus } from '../../../bus/screen-bus.ts';
import { Store } from '../../../platform/store/store.ts';
import { SharedService } from '../../../services/shared/shared.service.ts';

/** Administrators, managers and vendors agree to the terms once, before the shop opens to them. */
@Component({
  selector: 'app-terms-conditions',
  imports: [
    IonCard,
    IonCardContent,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  templateUrl: './terms-conditions.page.html',
  styleUrl: './terms-conditions.page.css',
})
export default class TermsConditionsPage {
  private readonly bus = visitBus('terms-conditions-page');
  private readonly navigation = inject(NavController);
  private readonly shared = inject(SharedService);
  private readonly store = inject(Store);

  ionViewWillEnter(): void {
    this.bus.on('user:termsAndCondsAcceptedSuccess', () => this.termsAndCondsAcceptedSuccess());
    this.bus.onFailure('user:acceptTermsAndConds', () => this.shared.tellFailure());
  }

  protected async onClickAcceptConditions(): Promise<void> {
    await this.shared.presentLoading(0);
    const uid = await this.store.get('uid');
    if (uid) this.bus.publish('user:acceptTermsAndConds', uid);
    else await this.shared.tellFailure();
  }

  private termsAndCondsAcceptedSuccess(): void {
    void this.shared.endLoading();
    void this.navigation.navigateRoot('tabs');
  }
}
