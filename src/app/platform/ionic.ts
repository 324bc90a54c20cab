/*
 * The parts of Ionic that the first page needs. Each part has one module to import it from: this one, ionic-lazy.ts or
 * ionic-staff.ts. All of a module is loaded together, and '@ionic/angular' would put every part that any page uses into
 * the initial bundle, which makes startup about 50% slower.
 */
import { makeEnvironmentProviders, provideAppInitializer, type Type } from '@angular/core';
import { AngularDelegate, ConfigToken, provideComponentInputBinding } from '@ionic/angular/common';
import { ModalController } from '@ionic/angular/modal-controller';
import { NavController as IonicNavController } from '@ionic/angular/nav-controller';
import type { provideIonicAngular } from '@ionic/angular/provide';
import { initialize } from '@ionic/core/components';
import type { PageNavigation } from './navigation/page-navigation.ts';

export type { ActionSheetOptions, AlertButton, AlertOptions, ModalOptions } from '@ionic/angular';
export { AlertController } from '@ionic/angular/alert-controller';
export { IonApp } from '@ionic/angular/ion-app';
export { IonBadge } from '@ionic/angular/ion-badge';
export { IonButton } from '@ionic/angular/ion-button';
export { IonButtons } from '@ionic/angular/ion-buttons';
export { IonContent } from '@ionic/angular/ion-content';
export { IonFooter } from '@ionic/angular/ion-footer';
export { IonHeader } from '@ionic/angular/ion-header';
export { IonIcon } from '@ionic/angular/ion-icon';
export { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
export { IonItem } from '@ionic/angular/ion-item';
export { IonLabel } from '@ionic/angular/ion-label';
export { IonList } from '@ionic/angular/ion-list';
export { IonMenu } from '@ionic/angular/ion-menu';
export { IonMenuButton } from '@ionic/angular/ion-menu-button';
export { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
export { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
export { IonSpinner } from '@ionic/angular/ion-spinner';
export { IonSplitPane } from '@ionic/angular/ion-split-pane';
export { IonTabBar } from '@ionic/angular/ion-tab-bar';
export { IonTabButton } from '@ionic/angular/ion-tab-button';
export { IonTabs } from './ion-tabs.ts';
export { IonTitle } from '@ionic/angular/ion-title';
export { IonToolbar } from '@ionic/angular/ion-toolbar';
export { LoadingController } from '@ionic/angular/loading-controller';
export { MenuController } from '@ionic/angular/menu-controller';
export { NavController as IonicNavController } from '@ionic/angular/nav-controller';
export { Platform } from '@ionic/angular/platform';
export { ToastController } from '@ionic/angular/toast-controller';
export { isPlatform, mdTransitionAnimation } from '@ionic/core/components';

export { ModalController };

/** Like Ionic's `provideIonicAngular`, but without popovers, which the app does not open itself: 2% of the initial bundle. */
export const provideIonic = (config: Parameters<typeof provideIonicAngular>[0]) =>
  makeEnvironmentProviders([
    { provide: ConfigToken, useValue: config },
    provideAppInitializer(() => {
      document.documentElement.classList.add('ion-ce'); // or its styles would hide the page
      initialize(config);
    }),
    provideComponentInputBinding(),
    AngularDelegate,
    ModalController,
  ]);

/** Opens pages. Its paths and their states are checked by the compiler. */
export const NavController = IonicNavController as Type<PageNavigation>;
export type NavController = PageNavigation;
