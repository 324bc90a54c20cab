import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { QuantityStepperComponent } from './quantity-stepper.component.ts';

@Component({
  imports: [QuantityStepperComponent],
  template: `
    <app-quantity-stepper [min]="1" [max]="3" [(quantity)]="quantity" (maxReached)="told.set(true)" />
  `,
})
class CartLine {
  readonly quantity = signal(2);
  readonly told = signal(false);
}

it('counts within its limits, and tells when somebody wants more', async () => {
  const line = TestBed.createComponent(CartLine);
  await line.whenStable();
  const { quantity, told } = line.componentInstance;
  const [less, more] = line.nativeElement.querySelectorAll('button') as HTMLButtonElement[];
  const tap = async (button: HTMLButtonElement) => {
    button.click();
    await line.whenStable();
  };

  await tap(more);
  expect([quantity(), told()]).toEqual([3, false]);
  await tap(more);
  expect([quantity(), told()]).toEqual([3, true]);
  await tap(less);
  await tap(less);
  await tap(less);
  expect(quantity()).toBe(1);
});
