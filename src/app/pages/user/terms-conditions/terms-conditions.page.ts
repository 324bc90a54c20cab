import { Component, inject } from '@angular/core';
import { activePageBus } from '#app/bus/screen-bus';
import {
  IonButton,
  IonContent,
  IonFooter,
  IonHeader,
  IonIcon,
  IonTitle,
  IonToolbar,
  NavController,
} from '#app/platform/ionic';
import { IonCard, IonCardContent } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LocalStore } from '#app/platform/storage/local-store';
import { Dialogs } from '#app/services/dialogs/dialogs';

/** Administrators, managers and vendors accept the terms once, before they can use the app. */
@Component({
  selector: 'app-terms-conditions',
  imports: [
    IonButton,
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
  private readonly bus = activePageBus('terms-conditions-page');
  private readonly dialogs = inject(Dialogs);
  private readonly navigation = inject(NavController);
  private readonly store = inject(LocalStore);

  ionViewWillEnter(): void {
    this.bus.on('user:termsAndCondsAcceptedSuccess', () => this.termsAndCondsAcceptedSuccess());
    this.bus.onFailure('user:acceptTermsAndConds', () => this.dialogs.presentFailure());
  }

  protected async onClickAcceptConditions(): Promise<void> {
    await this.dialogs.presentLoading(0);
    const uid = await this.store.get('uid');
    if (uid) this.bus.publish('user:acceptTermsAndConds', uid);
    else await this.dialogs.presentFailure();
  }

  private termsAndCondsAcceptedSuccess(): void {
    void this.dialogs.dismissLoading();
    void this.navigation.navigateRoot('tabs');
  }
}
