import { Component, booleanAttribute, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import {
  IonButton,
  IonButtons,
  IonHeader,
  IonIcon,
  IonMenuButton,
  IonTitle,
  IonToolbar,
} from '#app/platform/ionic';
import { IonBackButton } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/**
 * A page's header: a back or menu button, the title, and projected buttons at the end:
 * `<app-page-header backBtn headerTxt="Fruit"><ion-button>…</ion-button></app-page-header>`.
 * A projected `ion-toolbar` becomes a second row, and a projected `[heading]` replaces the title.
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
              <ion-icon slot="icon-only" name="arrow-back" aria-hidden="true" />
            </ion-button>
          }
        </ion-buttons>
        <ion-title [class.only-txt]="!backBtn() && !menuBtn()">
          <ng-content select="[heading]">
            <span class="sentence-case">{{ headerTxt() }}</span>
          </ng-content>
        </ion-title>
        <ion-buttons slot="end"><ng-content /></ion-buttons>
      </ion-toolbar>
      <ng-content select="ion-toolbar" />
    </ion-header>
  `,
  styles: `
    /* Ionic's page layout needs ion-header as a direct flex child, so the host must not create a box. */
    :host {
      display: contents;
    }
    ion-title {
      text-align: center;
      /* Matches the width of the start button, to center the title. */
      margin-inline-end: 3rem;
      padding-inline: 0;
    }
    ion-title.only-txt,
    ion-title:has(+ ion-buttons:not(:empty)) {
      margin-inline-end: 0;
    }
    ion-title.only-txt {
      padding-inline: var(--page-margin);
    }
    /* Without a start button, buttons at the end would push a centered title off center. */
    ion-title.only-txt:has(+ ion-buttons:not(:empty)) {
      text-align: start;
    }
    /* Titles may wrap, because some translations are much longer than English. */
    ion-title span {
      display: -webkit-box;
      margin-block: var(--space-xs);
      overflow: hidden;
      line-height: 1.2;
      white-space: normal;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
  `,
})
export class PageHeaderComponent {
  readonly backBtn = input(false, { transform: booleanAttribute });
  /** The back button's target when the navigation stack is empty. */
  readonly backRoute = input('tabs');
  readonly menuBtn = input(false, { transform: booleanAttribute });
  readonly headerTxt = input('');
  /** Shows a back arrow that always navigates to this route, regardless of history. */
  readonly routeToPage = input('');
  /** Removes the bottom border, for pages whose content continues on a white background. */
  readonly plain = input(false, { transform: booleanAttribute });

  private readonly router = inject(Router);

  protected routeTo(route: string): void {
    void this.router.navigateByUrl(route);
  }
}
