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
import { PhoneScreen } from '../../../platform/device/phone-screen.ts';
import { LabelService } from '../../../platform/labels/label.service.ts';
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
export class TermsConditionsPage {
  private readonly bus = visitBus('terms-conditions-page');
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly screen = inject(PhoneScreen);
  private readonly shared = inject(SharedService);
  private readonly store = inject(Store);

  ionViewWillEnter(): void {
    this.bus.on('user:termsAndCondsAcceptedSuccess', () => this.termsAndCondsAcceptedSuccess());
    this.bus.on('requestFailed', request => {
      if (request === 'user:acceptTermsAndConds') void this.tellFailure();
    });
  }

  ionViewDidEnter(): void {
    this.screen.hideSplash();
  }

  protected async onClickAcceptConditions(): Promise<void> {
    await this.shared.presentLoading(0);
    const uid = await this.store.get('uid');
    if (uid) this.bus.publish('user:acceptTermsAndConds', uid);
    else await this.tellFailure();
  }

  private termsAndCondsAcceptedSuccess(): void {
    void this.shared.loading?.dismiss();
    void this.navigation.navigateRoot('tabs');
  }

  private async tellFailure(): Promise<void> {
    await this.shared.loading?.dismiss();
    await this.shared.presentAlert(this.labels.labels.SHARED.some_issue_msg);
  }
}
