import { FormField } from '@angular/forms/signals';
import { LoadingStateComponent } from '../ui/loading-state/loading-state.component.ts';
import { ChecklistComponent } from './form/checklist.component.ts';
import { GalleryFieldComponent } from './form/gallery-field.component.ts';
import { ImageFieldComponent } from './form/image-field.component.ts';
import { MultiSelectComponent } from './form/multi-select.component.ts';
import { NumberFieldComponent } from './form/number-field.component.ts';
import { RepeaterComponent, RepeaterRowComponent } from './form/repeater.component.ts';
import { SaveBarComponent } from './form/save-bar.component.ts';
import { SelectFieldComponent } from './form/select-field.component.ts';
import { InstantSwitchComponent, SwitchFieldComponent } from './form/switch.component.ts';
import { TagsFieldComponent } from './form/tags-field.component.ts';
import { TextFieldComponent } from './form/text-field.component.ts';
import { TimeFieldComponent } from './form/time-field.component.ts';
import { ProductPickerComponent } from './list/product-picker.component.ts';
import { ResourceListComponent } from './list/resource-list.component.ts';
import { ResourceRowComponent } from './list/resource-row.component.ts';
import { AdminPageComponent, TabComponent } from './page/admin-page.component.ts';
import { SectionComponent } from './page/section.component.ts';

export { AdminActions } from './admin-actions.ts';
export { editedFields, Editor, keepKeysOf } from './form/editor.ts';
export type { GalleryImage } from './form/gallery-field.component.ts';
export { PagedList } from './list/paged-list.ts';
export { ResourceList } from './list/resource-list.ts';

/** For a page's `imports`. The rich text field is left out because of its size; import it where needed. */
export const ADMIN_KIT = [
  AdminPageComponent,
  ChecklistComponent,
  FormField,
  GalleryFieldComponent,
  ImageFieldComponent,
  InstantSwitchComponent,
  LoadingStateComponent,
  MultiSelectComponent,
  NumberFieldComponent,
  ProductPickerComponent,
  RepeaterComponent,
  RepeaterRowComponent,
  ResourceListComponent,
  ResourceRowComponent,
  SaveBarComponent,
  SectionComponent,
  SelectFieldComponent,
  SwitchFieldComponent,
  TabComponent,
  TagsFieldComponent,
  TextFieldComponent,
  TimeFieldComponent,
] as const;

// Pages import this file through `#app/`, so the Angular compiler needs each member of ADMIN_KIT exported by name.
export {
  AdminPageComponent,
  ChecklistComponent,
  GalleryFieldComponent,
  ImageFieldComponent,
  InstantSwitchComponent,
  LoadingStateComponent,
  MultiSelectComponent,
  NumberFieldComponent,
  ProductPickerComponent,
  RepeaterComponent,
  RepeaterRowComponent,
  ResourceListComponent,
  ResourceRowComponent,
  SaveBarComponent,
  SectionComponent,
  SelectFieldComponent,
  SwitchFieldComponent,
  TabComponent,
  TagsFieldComponent,
  TextFieldComponent,
  TimeFieldComponent,
};
