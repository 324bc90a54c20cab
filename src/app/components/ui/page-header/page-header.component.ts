import { Component, booleanAttribute, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import {
  IonBackButton,
  IonButton,
  IonButtons,
  IonHeader,
  IonIcon,
  IonMenuButton,
  IonTitle,
  IonToolbar,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';

/**
 * The bar on top of a page: a way back or the menu, the title, and what the page puts inside the element
 * at the end of the bar: `<app-page-header backBtn headerTxt="Fruit"><ion-button>…</ion-button></app-page-header>`.
 * An `ion-toolbar` inside the element becomes a second bar.
 */
@Component({
  selector: 'app-page-header',
  imports: [
    IonBackButton,
    IonButton,
    IonButtons,
    IonHeader,
    IonIcon,
    IonMenuButton,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  template: `
    <ion-header [class.ion-no-border]="plain()">
      <ion-toolbar>
        <ion-buttons slot="start">
          @if (backBtn()) {
            <ion-back-button [defaultHref]="backRoute()" [attr.aria-label]="'SHARED.back' | translate" />
          }
          @if (menuBtn()) {
            <ion-menu-button [autoHide]="false" [attr.aria-label]="'SHARED.menu' | translate">
              <img src="assets/img/menu-icon-white.png" alt="" width="24" height="24" />
            </ion-menu-button>
          }
          @if (routeToPage(); as route) {
            <ion-button [attr.aria-label]="'SHARED.back' | translate" (click)="routeTo(route)">
              <ion-icon slot="icon-only" name="arrow-back" />
            </ion-button>
          }
        </ion-buttons>
        <ion-title [class.only-txt]="!backBtn() && !menuBtn()">
          <span class="sentence">{{ headerTxt() }}</span>
        </ion-title>
        <ion-buttons slot="end"><ng-content /></ion-buttons>
      </ion-toolbar>
      <ng-content select="ion-toolbar" />
    </ion-header>
  `,
  styles: `
    /* The page lays out its header, content and footer itself; a box around the header would stand between. */
    :host {
      display: contents;
    }
    ion-title {
      text-align: center;
      /* As wide as the button on the other side, so that the title stands in the middle of the bar. */
      margin-inline-end: 3rem;
      padding-inline: 0;
    }
    ion-title.only-txt,
    ion-title:has(+ ion-buttons:not(:empty)) {
      margin-inline-end: 0;
    }
    ion-title.only-txt {
      padding-inline: var(--edge);
    }
    /* Some languages need two lines for what English says in one. */
    ion-title span {
      padding-block: var(--space-xs);
      line-height: 1.2;
      white-space: normal;
    }
  `,
})
export class PageHeaderComponent {
  readonly backBtn = input(false, { transform: booleanAttribute });
  /** Where the way back leads when no page lies below this one. */
  readonly backRoute = input('tabs');
  readonly menuBtn = input(false, { transform: booleanAttribute });
  readonly headerTxt = input('');
  /** For pages whose way back is always the same, whatever the shopper came from. */
  readonly routeToPage = input('');
  /** No line below, where the page goes on in white. */
  readonly plain = input(false, { transform: booleanAttribute });

  private readonly router = inject(Router);

  protected routeTo(route: string): void {
    void this.router.navigateByUrl(route);
  }
}
