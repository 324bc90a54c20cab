/*
 * Creates an offer, or edits the one passed in the navigation state. The constructor fills the
 * editor from the passed record and then asks for the current version of the stored one. On
 * saving, the editor hands its changes and its full value to the private save method, which builds
 * the record and sends it together with the images. The passed offer decides throughout whether
 * the page creates or edits, and it does not change while the page is open.
 */
import { Component, inject } from '@angular/core';
import { maxLength, required } from '@angular/forms/signals';
import type { BannerLink } from '#domain/links/banner-link';
import { createLink } from '#domain/links/link-kind';
import { MAX_OFFER_IMAGES, type Offer } from '#domain/promo/offer';
import { MAX_RICH_TEXT_LENGTH, MAX_TEXT_LENGTH } from '#domain/text/text-limits';
import { ImageSubmission } from '#app/components/admin/form/image-submission';
import { LinkFieldComponent } from '#app/components/admin/form/link-field.component';
import { RichTextFieldComponent } from '#app/components/admin/form/rich-text-field.component';
import { ADMIN_KIT, AdminActions, Editor, type GalleryImage } from '#app/components/admin/index';
import { newId } from '#app/platform/cloud/new-id';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';

interface OfferForm {
  name: string;
  description: string;
  images: readonly GalleryImage[];
  link: BannerLink;
}

/** Creates or edits one offer. */
@Component({
  selector: 'app-offer-create',
  imports: [ADMIN_KIT, LinkFieldComponent, RichTextFieldComponent, TranslatePipe],
  template: `
    <app-admin-page
      [heading]="offer ? 'OFFER_CREATE.edit_offer' : 'OFFER_CREATE.new_offer'"
      backTo="offer-settings"
    >
      <app-section>
        <app-text-field class="full" label="OFFER_CREATE.offer_name" [formField]="editor.form.name" />
        <app-rich-text-field label="OFFER_CREATE.offer_description" [formField]="editor.form.description" />
        <app-gallery-field
          label="OFFER_SETTINGS.image"
          addLabel="OFFER_CREATE.upload_images"
          [hint]="{ text: ('OFFER_CREATE.max_3' | translate) + ' ' + ('OFFER_CREATE.best_size' | translate) }"
          [limit]="maxImages"
          [formField]="editor.form.images"
        />
      </app-section>
      <app-section>
        <app-link-field label="BANNER_SETTINGS.link_with" [formField]="editor.form.link" />
      </app-section>
      <app-save-bar
        saveLabel="OFFER_CREATE.save_offer"
        [editor]="editor"
        [canDelete]="!!offer"
        (delete)="delete()"
      />
    </app-admin-page>
  `,
})
export default class OfferCreatePage {
  private readonly actions = inject(AdminActions);
  /**
   * Undefined for a new offer, and still so after its first save. A second save therefore sends
   * the offer as new again, under the same id.
   */
  protected readonly offer = navigationState<'offer-create'>()?.offerData;
  protected readonly maxImages = MAX_OFFER_IMAGES;
  /** Fixed up front, so that retrying after a failed upload does not create a second offer. */
  private readonly id = this.offer?.id ?? newId();
  /**
   * Created at the first save and kept, so that a retry or a later save works with the same
   * submission.
   */
  private images?: ImageSubmission;

  protected readonly editor = new Editor<OfferForm>({
    defaults: { name: '', description: '', images: [], link: createLink('none') },
    rules: ({ name, description }) => {
      required(name, { message: 'OFFER_CREATE.please_enter_offer_name' });
      maxLength(name, MAX_TEXT_LENGTH);
      maxLength(description, MAX_RICH_TEXT_LENGTH);
    },
    // A new offer can be saved twice, if it is edited during the first save.
    save: (changes, value, { images }) => {
      this.images ??= new ImageSubmission(images);
      // An existing offer sends its changes, a new one its complete value, which lets the second
      // save of a new offer stand on its own.
      return this.save(this.offer ? changes : value, this.images);
    },
    savedText: 'OFFER_CREATE.offer_data_saved',
    returnTo: 'offer-settings',
  });

  constructor() {
    // The stored offer wraps its link in an object and the form holds the bare link. The save
    // method wraps it again; an offer without a link gives undefined.
    const toForm = (offer: Offer) => ({ ...offer, link: offer.link?.link });
    this.editor.load(this.offer && toForm(this.offer));
    // Runs without being awaited, so the passed record is there to show until the stored one has
    // been read. A new offer has nothing to read yet.
    if (this.offer) void this.editor.loadCurrent(`offers/${this.id}`, toForm);
  }

  protected async delete(): Promise<void> {
    const deleted = await this.actions.delete({
      confirm: 'OFFER_CREATE.delete_offer_alert_msg',
      progress: 'OFFER_CREATE.deleting_offer',
      run: () => this.actions.send('offer:deleteOffer', this.id),
      done: 'OFFER_CREATE.offer_deleted_successfully',
    });
    // Leaves the page after a successful deletion; otherwise it stays open with the form as it
    // was.
    if (deleted) await this.editor.close();
  }

  /**
   * Turns form values into the message for saving. Images are split off because they travel as a
   * separate argument, and the link because it needs its wrapper.
   */
  private save(
    { images, link, ...texts }: Partial<OfferForm>,
    submission: ImageSubmission,
  ): Promise<boolean> {
    // A link that is missing from the changes stays undefined instead of becoming a wrapper around
    // nothing.
    const fields = { ...texts, link: link && { link } };
    // The sort date is set for a new offer alone. Sending it with an edit would move the offer in
    // the list, which is ordered by that value.
    const record = this.offer ? fields : { ...fields, id: this.id, sortedAt: new Date() };
    // Untouched images are undefined and skip the build. An empty array is truthy, so removing the
    // last image still goes through it. The final argument names an existing offer; a new one has
    // its id in the record.
    return this.actions.send(
      'offer:saveOffer',
      record,
      images && submission.build(images),
      this.offer?.id ?? '',
    );
  }
}
