import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { PageHeaderComponent } from './page-header.component.ts';

const show = (inputs: Record<string, unknown>) => {
  const bindings = Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value));
  const fixture = TestBed.createComponent(PageHeaderComponent, { bindings });
  fixture.detectChanges();
  return fixture.nativeElement as HTMLElement;
};

it.each([
  [{}, [], true],
  [{ backBtn: true }, ['ION-BACK-BUTTON'], false],
  [{ menuBtn: true }, ['ION-MENU-BUTTON'], false],
  [{ routeToPage: 'user-cart' }, ['ION-BUTTON'], true],
])('given %j, shows the buttons %j', (inputs, buttons, onlyText) => {
  const header = show({ headerTxt: 'Fruit', ...inputs });
  const shown = header.querySelectorAll('ion-back-button, ion-menu-button, ion-button');
  expect([...shown].map(button => button.tagName)).toEqual(buttons);
  const title = header.querySelector('ion-title')!;
  expect(title.textContent).toBe('Fruit');
  expect(title.classList.contains('only-txt')).toBe(onlyText);
});

it('navigates to routeToPage when the back arrow is tapped', () => {
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  show({ routeToPage: 'tabs/tabs/user-order-history' }).querySelector('ion-button')!.click();
  expect(navigate).toHaveBeenCalledWith('tabs/tabs/user-order-history');
});
