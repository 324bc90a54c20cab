import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { QuantityStepperComponent } from './quantity-stepper.component.ts';

@Component({
  imports: [QuantityStepperComponent],
  template: `
    <app-quantity-stepper [min]="1" [max]="3" [(quantity)]="quantity" (maxReached)="maxReached.set(true)" />
  `,
})
class TwoWayHost {
  readonly quantity = signal(2);
  readonly maxReached = signal(false);
}

@Component({
  imports: [QuantityStepperComponent],
  template: `
    <app-quantity-stepper [quantity]="1" (quantityChange)="requested.set($event)" />
  `,
})
class OneWayHost {
  readonly requested = signal(1);
}

it('stays within min and max, and emits maxReached at the limit', async () => {
  const fixture = TestBed.createComponent(TwoWayHost);
  await fixture.whenStable();
  const { quantity, maxReached } = fixture.componentInstance;
  const [less, more] = fixture.nativeElement.querySelectorAll('button') as HTMLButtonElement[];
  const tap = async (button: HTMLButtonElement) => {
    button.click();
    await fixture.whenStable();
  };

  await tap(more);
  expect([quantity(), maxReached()]).toEqual([3, false]);
  await tap(more);
  expect([quantity(), maxReached()]).toEqual([3, true]);
  await tap(less);
  await tap(less);
  await tap(less);
  expect(quantity()).toBe(1);
});

it('counts each of several taps that a busy phone handles together', async () => {
  const fixture = TestBed.createComponent(TwoWayHost);
  await fixture.whenStable();
  const { quantity, maxReached } = fixture.componentInstance;
  const [less, more] = fixture.nativeElement.querySelectorAll('button') as HTMLButtonElement[];
  for (const button of [less, more, more]) button.click();
  expect([quantity(), maxReached()]).toEqual([3, false]);
  more.click();
  expect(maxReached()).toBe(true);
});

it('keeps showing the input quantity until the parent accepts the change', async () => {
  const fixture = TestBed.createComponent(OneWayHost);
  await fixture.whenStable();
  fixture.nativeElement.querySelector('button').click();
  await fixture.whenStable();
  expect(fixture.componentInstance.requested()).toBe(0);
  expect(fixture.nativeElement.querySelector('output').textContent).toBe('1');
});
