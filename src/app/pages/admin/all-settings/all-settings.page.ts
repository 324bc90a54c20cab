import { Component, inject } from '@angular/core';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonContent, IonIcon, IonItem, IonLabel, IonList, NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { settingsScreens } from '../../sidemenu/menu-entries.ts';

/** Lists the settings pages, which would make the side menu too long. */
@Component({
  selector: 'app-all-settings',
  imports: [IonContent, IonIcon, IonItem, IonLabel, IonList, PageHeaderComponent, TranslatePipe],
  template: `
    <app-page-header backBtn [headerTxt]="'SIDEMENU.settings' | translate" />
    <ion-content>
      <ion-list inset>
        @for (screen of screens; track screen.route) {
          <ion-item button detail (click)="navigation.navigateForward(screen.route!)">
            <ion-icon slot="start" [name]="screen.icon" aria-hidden="true" />
            <ion-label>
              <span class="sentence-case">{{ screen.label | translate }}</span>
            </ion-label>
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
})
export default class AllSettingsPage {
  protected readonly navigation = inject(NavController);
  protected readonly screens = settingsScreens;
}
