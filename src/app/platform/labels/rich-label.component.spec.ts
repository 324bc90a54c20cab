import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateParser, provideTranslateService, TranslateService } from '@ngx-translate/core';
import { LabelParser } from './label-parser.ts';
import { RichLabelComponent } from './rich-label.component.ts';

@Component({
  imports: [RichLabelComponent],
  template: `
    <app-rich-label
      label="ADMIN_ORDERS.placed_on_by"
      [values]="{ date, name: 'Asha {{date}} <i>&amp;</i>' }"
    />
    <ng-template #date>
      <b>{{ day }}</b>
    </ng-template>
  `,
})
class HostComponent {
  protected readonly day = '<u>5 May</u> {{name}}';
}

it.each([
  ['en', 'On {{date}} by {{name}}.', 'On <b>DAY</b> by NAME.'],
  ['ja', '{{name}}、{{date}}', 'NAME、<b>DAY</b>'],
  ['ar', 'من {{name}}', 'من \u2068NAME\u2069'],
])('puts elements and names into a translated sentence as they are: %s', async (language, text, expected) => {
  TestBed.configureTestingModule({
    providers: [provideTranslateService({ parser: provideTranslateParser(LabelParser) })],
  });
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation(language, { ADMIN_ORDERS: { placed_on_by: text } });
  translate.use(language);
  const fixture = TestBed.createComponent(HostComponent);
  await fixture.whenStable();

  const label: HTMLElement = fixture.nativeElement.querySelector('app-rich-label');
  expect(label.innerHTML.replace(/<!--.*?-->/g, '')).toBe(
    expected
      .replace('DAY', '&lt;u&gt;5 May&lt;/u&gt; {{name}}')
      .replace('NAME', 'Asha {{date}} &lt;i&gt;&amp;&lt;/i&gt;'),
  );
});
