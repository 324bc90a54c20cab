import { Component, inject } from '@angular/core';
import { Bus } from '#app/bus/bus';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonButton, IonContent, IonFooter, IonIcon, IonToolbar, NavController } from '#app/platform/ionic';
import { IonCard, IonCardContent } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { handleBackButton } from '#app/platform/navigation/handle-back-button';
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
    IonIcon,
    IonToolbar,
    PageHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './terms-conditions.page.html',
  styleUrl: './terms-conditions.page.css',
})
export default class TermsConditionsPage {
  private readonly bus = inject(Bus);
  private readonly dialogs = inject(Dialogs);
  private readonly navigation = inject(NavController);
  private readonly store = inject(LocalStore);

  constructor() {
    // The back button would leave the page without the user's consent.
    handleBackButton(() => undefined);
  }

  protected async onClickAcceptConditions(): Promise<void> {
    await this.dialogs.presentLoading();
    const uid = await this.store.get('uid');
    const isAccepted = uid && (await this.bus.request('user:acceptTermsAndConds', uid)).succeeded;
    if (!isAccepted) return this.dialogs.presentFailure();
    await this.dialogs.dismissLoading();
    await this.navigation.navigateRoot('tabs');
  }
}
