import { inject, Service } from '@angular/core';
import type { BannerLink, NotificationLinkType } from '#domain/links/banner-link';
import { findLinkKind, type LinkKind } from '#domain/links/link-kind';
import { Documents } from '#app/platform/cloud/documents';
import { ExternalBrowser } from '#app/platform/device/external-browser';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import type {
  AppPath,
  NavigationArguments,
  PageState,
  StatelessPath,
} from '#app/platform/navigation/page-navigation';
import { LocalStore } from '#app/platform/storage/local-store';
import { SignInGate } from '../auth/sign-in-gate.ts';
import { SearchNavigation } from '../search-engine/search-navigation.ts';

/** Time for a sign-in in progress to finish. */
const SIGN_IN_DELAY_MS = 2000;

/** Kept short, because the parent category's name only refines a filter. */
const PARENT_NAME_TIMEOUT_MS = 1000;

interface Target {
  link: BannerLink;
  ids: readonly string[];
  name: string;
}

type LinkHandler = (target: Target) => unknown;
/** Links that the editors and the server create. Others are written outside the app. */
type KnownLink = Exclude<LinkKind, 'none'> | NotificationLinkType;

/** Opens the target of a link in a banner, widget or push notification. */
@Service()
export class BannerLinks {
  private readonly browser = inject(ExternalBrowser);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly search = inject(SearchNavigation);
  private readonly signInGate = inject(SignInGate);
  private readonly store = inject(LocalStore);

  private readonly handlers: Readonly<Record<string, LinkHandler> & Record<KnownLink, LinkHandler>> = {
    category: ({ link, ids, name }) =>
      ids.length > 1
        ? this.openTagged('categories', ids)
        : this.open(link.isSubcategories ? 'shop-subcategories' : 'shop', {
            state: { categoryId: ids[0], categoryName: name },
          }),
    subcategory: target => this.openSubcategory(target),
    brand: ({ ids, name }) =>
      ids.length > 1
        ? this.openTagged('brands', ids)
        : this.open('shop', { state: { brandId: ids[0], brandName: name } }),
    product: ({ ids }) =>
      ids.length > 1
        ? this.openTagged('products', ids)
        : this.open('product-details', { state: { productId: ids[0] } }),
    search: ({ name }) => this.search.open(name),
    service: ({ link }) => this.openService(link),
    page: ({ ids }) =>
      this.navigation.navigateForward('custom-page', { queryParams: { values: JSON.stringify(ids) } }),
    offers: () => this.open('tabs/tabs/all-offers'),
    contactUs: () => this.open('contact'),

    refer_and_earn: () => this.openOrPromptSignIn('user-referral'),
    referEarn: () => this.openOrPromptSignIn('user-referral'),
    membership: () => this.openOrPromptSignIn('membership'),
    feedback: () => this.openOrPromptSignIn('user-feedback'),

    cart: () => this.openAfterSignIn('user-cart'),
    wishlist: () => this.openAfterSignIn('user-wishlist'),

    adminMsg: () => this.openIfSignedIn('tabs/tabs/chat-bot'),
    userMsg: ({ ids }) => this.openIfSignedIn('admin-chat', { state: { userId: ids[0] } }),
    adminOrderMsg: ({ ids }) =>
      this.openIfSignedIn('user-order-details', { state: { orderId: Number(ids[0]) } }),
    userOrderMsg: ({ ids }) => this.openIfSignedIn('order-details', { state: { orderId: Number(ids[0]) } }),
    deliveryMsg: () => this.openIfSignedIn('tabs/tabs/delivery-orders'),
    pickDropMsg: () => this.openIfSignedIn('pickup-orders'),
    feedbackMsg: () => this.openIfSignedIn('all-feedbacks'),

    external: ({ link }) => this.browser.open(link.url),
    pdf: ({ link }) => this.browser.open(link.url),
  };

  /** An unknown link type does nothing, except in a push notification, where it opens the chat with the shop. */
  bannerLink({ link }: { link?: BannerLink }, source?: 'notification'): Promise<void> {
    return this.errors.guard('widgets-service:bannerLink', async () => {
      if (!link) return;
      const { id = [], ids = [id].flat(), name = '' } = link;
      const kind = findLinkKind(link.type, this.labels.labels.BANNER_SETTINGS);
      const handler = this.handlers[kind ?? link.type];
      if (handler) await handler({ link, ids, name });
      else if (source === 'notification') await this.openChat(link);
    });
  }

  private open<Path extends AppPath>(path: Path, ...options: NavigationArguments<Path>): Promise<boolean> {
    return this.navigation.navigateForward(path, ...options);
  }

  private openTagged(type: 'categories' | 'brands' | 'products', ids: readonly string[]): Promise<boolean> {
    const queryParams = { values: JSON.stringify(ids), type };
    return this.navigation.navigateForward('tagged-items', { queryParams });
  }

  private async openSubcategory({ link, ids, name }: Target): Promise<void> {
    const parent = await this.errors.guard('widgets-service:getCBSDataFromId', () =>
      link.categoryId
        ? this.documents.read(`categories/${link.categoryId}`, PARENT_NAME_TIMEOUT_MS)
        : undefined,
    );
    await this.open('shop', {
      state: {
        categoryId: ids[0],
        categoryName: name,
        subcatParentId: link.categoryId,
        subcatParentName: parent?.name ?? '',
      },
    });
  }

  private async openService({ serviceData }: BannerLink): Promise<void> {
    const { must_be_user_to_access_services_msg } = this.labels.labels.CO_CATEGORY_GRID;
    if (await this.signInGate.checkLoginStatus(must_be_user_to_access_services_msg))
      await this.open('service-response', {
        state: { serviceId: serviceData?.['id'], serviceData } as PageState<'service-response'>,
      });
  }

  private async openIfSignedIn<Path extends AppPath>(
    path: Path,
    ...options: NavigationArguments<Path>
  ): Promise<void> {
    if (await this.store.get('uid')) await this.open(path, ...options);
  }

  private async openOrPromptSignIn(path: StatelessPath): Promise<void> {
    if (await this.signInGate.signIn()) await this.open(path);
  }

  private async openAfterSignIn(path: StatelessPath): Promise<void> {
    await new Promise(resolve => setTimeout(resolve, SIGN_IN_DELAY_MS));
    await this.openIfSignedIn(path);
  }

  /** The type "None" is a direct message to this user, so it opens the chat for any role. */
  private async openChat({ type }: BannerLink): Promise<void> {
    if (type === 'None' || (await this.store.get('userRole')) === 'user')
      await this.openIfSignedIn('tabs/tabs/chat-bot');
  }
}
