import { inject, Service } from '@angular/core';
import { ChildrenOutletContexts, type NavigationError, RedirectCommand, Router } from '@angular/router';
import { NativeApp } from '#app/platform/device/native-app';
import { LabelService } from '#app/platform/labels/label.service';
import { Dialogs } from '#app/services/dialogs/dialogs';

/** The pages that a start without an address leads to, so that nothing is gained by opening the home page instead. */
const START_URLS = ['/tabs/tabs/shop-categories', '/select-language'];

/** Opens the home page when the first page of an app start fails. If a start leads to that page anyway, offers to start again. */
@Service()
export class FirstPageFailure {
  private readonly app = inject(NativeApp);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly outlets = inject(ChildrenOutletContexts);
  private readonly router = inject(Router);

  handle({ target }: NavigationError): RedirectCommand | undefined {
    if (target && START_URLS.includes(target.url)) void this.offerRestart();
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
