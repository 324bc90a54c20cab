import { ChangeDetectionStrategy, Component, QueryList, ViewChild } from '@angular/core';
import { IonTabs as IonTabsBase } from '@ionic/angular/common';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';

/**
 * Router tabs on Ionic's base class. Ionic's own `IonTabs` imports a file that references nearly every component, which
 * pulls whatever any lazy page uses into the main bundle.
 */
@Component({
  selector: 'ion-tabs',
  imports: [IonRouterOutlet],
  // eslint-disable-next-line @angular-eslint/prefer-on-push-component-change-detection -- OnPush would skip checking the pages in the outlet
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    <div #tabsInner class="tabs-inner">
      <ion-router-outlet
        #outlet
        tabs="true"
        (stackWillChange)="onStackWillChange($event)"
        (stackDidChange)="onStackDidChange($event)"
      />
    </div>
    <ng-content />
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
      display: flex;
      flex-direction: column;
      contain: layout size style;
    }
    .tabs-inner {
      position: relative;
      flex: 1;
      contain: layout size style;
    }
  `,
})
export class IonTabs extends IonTabsBase {
  @ViewChild('outlet', { read: IonRouterOutlet }) outlet!: IonRouterOutlet;
  // Not used: the tabs page binds `selectedTab` itself and has no <ion-tab> children.
  tabBar = undefined;
  tabBars = new QueryList();
  tabs = new QueryList();
}
