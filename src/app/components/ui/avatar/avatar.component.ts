import { Component, input, linkedSignal } from '@angular/core';
import { defaultProfileImage } from '#domain/user/user';

/** A user's round profile image, or the default one if it is missing or fails to load. */
@Component({
  selector: 'app-avatar',
  template: `
    <img alt="" width="44" height="44" loading="lazy" [src]="shownUrl()" (error)="shownUrl.set(fallback)" />
  `,
  styles: `
    :host {
      flex: none;
    }
    img {
      display: block;
      border-radius: var(--radius-full);
      background: var(--color-background);
      object-fit: cover;
    }
  `,
})
export class AvatarComponent {
  readonly url = input.required<string | undefined>();

  protected readonly fallback = defaultProfileImage;
  protected readonly shownUrl = linkedSignal(() => this.url() || defaultProfileImage);
}
