/*
 * Shows a link to the help page and, if the configuration has a support phone number, an entry
 * that calls it. The page keeps no state: the template uses the injected navigation directly and
 * reads the number once it is created.
 */
import { Component, inject } from '@angular/core';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { ConfigService } from '#app/platform/config/config.service';
import { IonContent, IonIcon, IonItem, IonLabel, IonList, NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Tells the administrator where to get help with the app. */
@Component({
  selector: 'app-support',
  imports: [IonContent, IonIcon, IonItem, IonLabel, IonList, PageHeaderComponent, TranslatePipe],
  template: `
    <app-page-header backBtn [headerTxt]="'SUPPORT.header_text' | translate" />
    <ion-content>
      <ion-list inset>
        <ion-item button detail (click)="navigation.navigateForward('help')">
          <ion-icon slot="start" name="help-circle-outline" aria-hidden="true" />
          <ion-label>
            <span class="sentence-case">{{ 'HELP.header_text' | translate }}</span>
          </ion-label>
        </ion-item>
        @if (supportPhone) {
          <ion-item detail [href]="'tel:' + supportPhone">
            <ion-icon slot="start" name="call-outline" aria-hidden="true" />
            <ion-label>
              <bdi dir="ltr">{{ supportPhone }}</bdi>
            </ion-label>
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
})
export default class SupportPage {
  protected readonly navigation = inject(NavController);
  /**
   * Without a number the template leaves out the whole call entry. The number is shown in a
   * left-to-right element, so its digits and plus sign keep their order in right-to-left
   * languages.
   */
  protected readonly supportPhone = inject(ConfigService).environment.supportPhone;
}
