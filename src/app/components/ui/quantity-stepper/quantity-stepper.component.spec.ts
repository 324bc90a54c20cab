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

@Component({
  imports: [QuantityStepperComponent],
  template: `
    <app-quantity-stepper [quantity]="1" (quantityChange)="asked.set($event)" />
  `,
})
class AskingLine {
  readonly asked = signal(1);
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

it('keeps the last piece while the screen asks whether it may go', async () => {
  const line = TestBed.createComponent(AskingLine);
  await line.whenStable();
  line.nativeElement.querySelector('button').click();
  await line.whenStable();
  expect(line.componentInstance.asked()).toBe(0);
  expect(line.nativeElement.querySelector('output').textContent).toBe('1');
});
