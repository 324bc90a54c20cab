import { TestBed } from '@angular/core/testing';
import { PhoneVerificationComponent } from './phone-verification.component.ts';

it.each([
  ['warns of a number that its user has only entered', '+919876543210', false, true],
  ['warns of a number of which nothing is known', '+919876543210', undefined, true],
  ['shows nothing for a verified number', '+919876543210', true, false],
  ['shows nothing without a number', '', false, false],
])('%s', async (_, phoneNo, isPhoneVerified, isWarning) => {
  const fixture = TestBed.createComponent(PhoneVerificationComponent);
  fixture.componentRef.setInput('record', { isPhoneVerified });
  fixture.componentRef.setInput('phoneNo', phoneNo);
  await fixture.whenStable();
  expect((fixture.nativeElement as HTMLElement).textContent.includes('SHARED.number_not_verified')).toBe(
    isWarning,
  );
});
