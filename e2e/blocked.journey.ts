import { demoPeople } from '../backend/demo/people.ts';
import { journey } from './journey.ts';
import { administrator, openMenu, sendCode, signIn, tap } from './people.ts';

journey('a block ends the session that is open, and only that one', async ({ phone, anotherPhone, shop }) => {
  const { shopper, shopperWithLongName } = demoPeople;
  const another = await anotherPhone();
  await signIn(phone, shop, shopper.phoneNo);
  await signIn(another, shop, shopperWithLongName.phoneNo);
  await openMenu(phone);
  await tap(phone, 'My addresses');
  await phone.getByText('2 saved addresses').waitFor();

  const boss = await administrator(shop);
  await boss.ask({
    do: 'write',
    writeId: 'block',
    writes: [
      { kind: 'update', path: `users/${shopper.uid}`, data: { active: false } },
      { kind: 'set', path: `block/${shopper.uid}`, data: { deleteData: false } },
    ],
  });
  const reason = 'Your account has been blocked';
  await phone.getByText(reason).waitFor();
  await tap(phone, 'OK');
  await phone.waitForURL('**/shop-categories');

  await sendCode(phone, shop, shopper.phoneNo);
  await phone.getByText(reason).waitFor();
  await tap(phone, 'Submit'); // the button still works

  await openMenu(another);
  await another.getByText(`Welcome, ${shopperWithLongName.name}`).waitFor();
});
