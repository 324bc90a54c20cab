import { formatDate } from '@angular/common';
import { Component, model } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { to24Hour } from '#domain/time/day-time';
import { FieldComponent, FieldControl, InputDirective } from './field.component.ts';

/** A time of day in the stored format, "02:30 PM". Uses the device's own picker. */
@Component({
  selector: 'app-time-field',
  imports: [FieldComponent, InputDirective],
  template: `
    <app-field [control]="this">
      <div class="box">
        <input
          #input
          type="time"
          [appInput]="this"
          [disabled]="disabled()"
          [value]="to24Hour(value()) ?? ''"
          (blur)="set(input.value)"
          (input)="input.value && set(input.value)"
        />
      </div>
    </app-field>
  `,
  styleUrl: './field.css',
})
export class TimeFieldComponent extends FieldControl implements FormValueControl<string> {
  readonly value = model('');
  protected readonly to24Hour = to24Hour;

  /** A half-typed time reads as '', so an empty value only counts on blur. */
  protected set(time: string): void {
    if (time !== to24Hour(this.value()))
      this.value.set(time && formatDate(`2000-01-01T${time}`, 'hh:mm a', 'en'));
  }
}
