import type { TextMessage } from '#domain/chat/chat-message';
import type { ChatThread } from '#domain/chat/chat-thread';
import { roundMoney } from '#domain/pricing/round-money';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { User } from '#domain/user/user';
import type { ReferralSettings } from '#domain/wallet/referral-settings';
import type { WalletSettings } from '#domain/wallet/wallet-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { translate } from '#backend/services/translate';
import { creditWallet } from '../wallet/credit.ts';
import { onWrite } from '#backend/engine/store/trigger';

/** The app only ever writes into a conversation, so everybody has one from the first moment. */
export const createChatThread = onWrite<User>(
  'users/{uid}',
  async ({ after: user, before, ids: [uid] }, tx) => {
    const path = `chats/${uid}`;
    if (before || !user || (await tx.read(path))) return;
    const message = (await tx.read<StoreSettings>('settings/store'))?.welcomeMsg ?? '';
    const messages = Number(message !== '');
    await tx.set(path, {
      name: user.name,
      userPhoneNo: user.phoneNo,
      lastMessage: message,
      lastMessageAt: tx.now,
      totalMsgs: messages,
      unreadMsgs: 0,
      unreadAdminMsgs: messages,
      adminActive: false,
      userActive: false,
    } satisfies ChatThread);
    if (message)
      await tx.add(`${path}/messages`, {
        type: 'txt',
        author: 'admin',
        message,
        createdAt: tx.now,
        isRead: false,
        published: true,
      } satisfies TextMessage);
  },
);

/** Somebody whom the back office wrote down beforehand is new at the first sign-in. */
export const creditSignUpBonus = onWrite<User>(
  'users/{uid}',
  async ({ before, after: user, ids: [uid] }, tx) => {
    if (before?.setFromUI || !user?.setFromUI || user.role !== 'user') return;
    const gift = await welcomeGift(tx);
    if (gift > 0) {
      const message = await translate('WALLET_SERVICE', 'welcome_gift', tx);
      await creditWallet(uid, { id: 'welcome', to: 'balance', amount: gift, message }, tx);
    }
    const cashback = user.referrer ? await friendsCashback(tx) : 0;
    if (cashback > 0) {
      const message = await translate('REFERRAL_SETTINGS', 'cashback_for_friends_who_sign_up', tx);
      await creditWallet(uid, { id: 'referred', to: 'cashback', amount: cashback, message }, tx);
    }
  },
);

async function welcomeGift(tx: Transaction): Promise<number> {
  const settings = await tx.read<WalletSettings>('settings/wallet');
  return settings?.active === false ? 0 : roundMoney(Number(settings?.newUserWalletAmnt ?? 0));
}

async function friendsCashback(tx: Transaction): Promise<number> {
  const settings = await tx.read<ReferralSettings>('settings/referral');
  return settings?.active ? roundMoney(Number(settings.friendCashback)) : 0;
}
