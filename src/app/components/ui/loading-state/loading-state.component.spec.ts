import { inputBinding, outputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Bus } from '#app/bus/bus';
import { LoadingStateComponent } from './loading-state.component.ts';

it('offers a retry after its own request fails or times out', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const retry = vi.fn();
  const bindings = [inputBinding('for', () => 'user:getUserInfo'), outputBinding('retry', retry)];
  const fixture = TestBed.createComponent(LoadingStateComponent, { bindings });
  const page: HTMLElement = fixture.nativeElement;
  const button = () => {
    fixture.detectChanges();
    return page.querySelector('ion-button');
  };

  expect(button()).toBeNull();
  TestBed.inject(Bus).publish('requestFailed', 'user:getAllSavedAddresses');
  expect(button()).toBeNull();
  TestBed.inject(Bus).publish('requestFailed', 'user:getUserInfo');
  button()!.click();
  expect(retry).toHaveBeenCalledOnce();
  expect(button()).toBeNull();
  vi.advanceTimersByTime(10_000);
  expect(button()).not.toBeNull();
});
