/*
 * Loads, edits and saves the promotional video in the same round trip as the pop-up page:
 * subscribe, request, load the answer into the editor, send the changes. The form appears once the
 * editor has loaded. What the rules demand depends on the active switch and on whether a thumbnail
 * is there.
 */
import { Component, inject } from '@angular/core';
import { maxLength, required } from '@angular/forms/signals';
import type { PromoVideo } from '#domain/promo/promo-popup';
import { MAX_TEXT_LENGTH } from '#domain/text/text-limits';
import { screenBus } from '#app/bus/screen-bus';
import { requireImageWhile } from '#app/components/admin/form/require-image';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';

/** Edits the shop's promotional video. */
@Component({
  selector: 'app-promo-video-settings',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page heading="PROMO_VIDEO_SETTINGS.header_text" backTo="all-settings">
      @if (editor.loaded()) {
        <app-section>
          <app-switch-field label="PROMO_VIDEO_SETTINGS.active" [formField]="editor.form.active" />
          <app-text-field label="PROMO_VIDEO_SETTINGS.youtube_video_id" [formField]="editor.form.videoId" />
          <app-image-field
            label="PROMO_VIDEO_SETTINGS.video_thumbnail"
            uploadLabel="SHARED.upload"
            [formField]="editor.form.thumbnail"
          />
        </app-section>
      } @else {
        <app-loading-state for="promo-popup:getPromoVideoData" (retry)="load()" />
      }
      <app-save-bar [editor]="editor" />
    </app-admin-page>
  `,
})
export default class PromoVideoSettingsPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('promo-video-settings-page');

  protected readonly editor = new Editor<Required<Omit<PromoVideo, 'lastUpdatedAt'>>>({
    defaults: { active: false, videoId: '', thumbnail: { url: '' } },
    rules: form => {
      requireImageWhile(form.active, form.thumbnail, 'PROMO_VIDEO_SETTINGS.upload_thumbnail_msg');
      // Holds whether or not the video is active, unlike the rule below.
      maxLength(form.videoId, MAX_TEXT_LENGTH);
      // Asks for the id after the thumbnail, so that one message shows at a time. Active without a
      // thumbnail gives the image message alone; once the thumbnail has a url, an empty id gives
      // this one. While the video is inactive, the id may stay empty.
      required(form.videoId, {
        when: ({ valueOf }) => valueOf(form.active) && !!valueOf(form.thumbnail).url,
        message: 'PROMO_VIDEO_SETTINGS.add_video_id_msg',
      });
    },
    save: changes => this.actions.send('promo-popup:savePromoVideo', changes),
    savedText: 'PROMO_VIDEO_SETTINGS.data_saved_msg',
  });

  constructor() {
    // The video can be undefined, so the handler must pass it on without reading its fields.
    this.bus.on('promo-popup:publishPromoVideoData', video => this.editor.loadSettings(video));
    this.load();
  }

  /**
   * Also called by the retry button. The handler from the constructor stays in place and receives
   * each answer.
   */
  protected load(): void {
    this.bus.publish('promo-popup:getPromoVideoData');
  }
}
