import { Component } from '@angular/core';
import { ShopLogoComponent } from '#app/components/ui/shop-logo/shop-logo.component';
import { IonContent, IonSpinner } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Covers the app while a new version is being downloaded. */
@Component({
  selector: 'app-codepush-app-update',
  imports: [IonContent, IonSpinner, ShopLogoComponent, TranslatePipe],
  template: `
    <ion-content>
      <div role="status">
        <app-shop-logo />
        <h1>{{ 'CODEPUSH_APP_UPDATE.new_version_txt' | translate }}</h1>
        <ion-spinner name="crescent" color="primary" aria-hidden="true" />
        <p>{{ 'CODEPUSH_APP_UPDATE.new_version_desc' | translate }}</p>
      </div>
    </ion-content>
  `,
  styles: `
    div {
      display: grid;
      place-content: center;
      justify-items: center;
      gap: var(--space-l);
      min-block-size: 100%;
      padding: 32px;
      text-align: center;
    }
    h1 {
      margin: 0;
      font-size: var(--text-l);
      font-weight: 700;
    }
    p {
      max-inline-size: 36ch;
      margin: 0;
      color: var(--color-text-secondary);
    }
  `,
})
export default class CodepushAppUpdatePage {}
