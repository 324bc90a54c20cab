import { inject, Service } from '@angular/core';
import { ChildrenOutletContexts, type NavigationError, RedirectCommand, Router } from '@angular/router';
import { FirstVisitLoader } from '#app/platform/config/first-visit-loader';
import { NativeApp } from '#app/platform/device/native-app';
import { LabelService } from '#app/platform/labels/label.service';
import { Dialogs } from '#app/services/dialogs/dialogs';

const HOME_URL = '/tabs/tabs/shop-categories';
const LANGUAGES_URL = '/select-language';

/**
 * Opens the home page when the first page of an app start fails. Offers to start again if that is the home page, or a page to which
 * the home page redirects.
 */
@Service()
export class FirstPageFailure {
  private readonly app = inject(NativeApp);
  private readonly dialogs = inject(Dialogs);
  private readonly firstVisit = inject(FirstVisitLoader);
  private readonly labels = inject(LabelService);
  private readonly outlets = inject(ChildrenOutletContexts);
  private readonly router = inject(Router);
  private offer: Promise<void> | undefined;

  handle({ target }: NavigationError): RedirectCommand | undefined {
    const isHome = target?.url === HOME_URL;
    // On a first visit, the home page leads to the choice of a language.
    if (isHome || (target?.url === LANGUAGES_URL && this.firstVisit.loaded))
      this.offer ??= this.offerRestart();
    // A page that failed while it was being created keeps its outlet, which then rejects every other page.
    else if (this.outlets.getContext('primary')?.outlet?.isActivated) this.app.restart();
    else return new RedirectCommand(this.router.parseUrl('tabs'));
    return undefined;
  }

  private async offerRestart(): Promise<void> {
    await this.labels.intializeSubscriptions(); // they may still be loading
    const { retry, some_issue_msg } = this.labels.labels.SHARED;
    await this.dialogs.presentDialog({
      tone: 'failure',
      message: some_issue_msg,
      backdropDismiss: false,
      buttons: [{ text: retry }],
    });
    this.app.restart();
  }
}
