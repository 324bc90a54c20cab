/*
 * Requests the help topics over the bus and shows those that match the search, each with one
 * button per video language. A button takes its video id from the topic and hands it to
 * `watchVideo`, which opens the configured video site in the external browser. A topic without a
 * video in a language keeps that button, but disabled.
 */
import { Component, inject, signal } from '@angular/core';
import { ADMIN_KIT, ResourceList } from '#app/components/admin/index';
import { ConfigService } from '#app/platform/config/config.service';
import { ExternalBrowser } from '#app/platform/device/external-browser';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Searchable tutorials for staff, each with a video in Hindi and in English. */
@Component({
  selector: 'app-help',
  imports: [ADMIN_KIT, IonButton, IonIcon, TranslatePipe],
  template: `
    <app-admin-page menu heading="HELP.header_text" searchLabel="HELP.search" [(search)]="search">
      <app-resource-list [list]="topics" emptyText="HELP.no_help_content" emptyIcon="help-circle-outline">
        @for (topic of topics.visible(); track topic) {
          <div role="listitem">
            <h2>
              <bdi>{{ topic.title }}</bdi>
            </h2>
            @for (video of videos; track video.language) {
              @let videoId = topic.video?.[video.language] ?? '';
              <ion-button fill="outline" size="small" [disabled]="!videoId" (click)="watchVideo(videoId)">
                <ion-icon slot="start" name="logo-youtube" aria-hidden="true" />
                <span class="sentence-case">{{ video.label | translate }}</span>
              </ion-button>
            }
          </div>
        }
      </app-resource-list>
    </app-admin-page>
  `,
  styles: `
    div {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--space-s);
      padding: var(--page-margin);
    }
    div + div {
      border-block-start: 1px solid var(--color-divider);
    }
    h2 {
      flex: 1 1 18rem;
      margin: 0;
      font-size: inherit;
      font-weight: 600;
      overflow-wrap: anywhere;
    }
    ion-button {
      margin: 0;
    }
  `,
})
export default class HelpPage {
  private readonly browser = inject(ExternalBrowser);
  private readonly videoSite = inject(ConfigService).environment.videoSite;

  /**
   * `language` is the key under which a topic holds its video id, and `as const` keeps it a
   * literal type, so that the template can index `topic.video` with it.
   */
  protected readonly videos = [
    { language: 'hindi', label: 'HELP.watch_in_hindi' },
    { language: 'english', label: 'HELP.watch_in_english' },
  ] as const;
  /**
   * Shared by the search box and the list. It must stay above `topics`, whose initialiser reads
   * it.
   */
  protected readonly search = signal('');
  protected readonly topics = new ResourceList({
    request: ['help:getHelpData'],
    rows: 'help:publishHelpData',
    search: this.search,
  });

  /**
   * The id is encoded so that it stays one path segment: `a/b?c` becomes `a%2Fb%3Fc` and cannot
   * change the path or start a query. The template disables the button for an empty id, so none
   * arrives here.
   */
  protected watchVideo(videoId: string): void {
    this.browser.open(`${this.videoSite}/watch/${encodeURIComponent(videoId)}`);
  }
}
