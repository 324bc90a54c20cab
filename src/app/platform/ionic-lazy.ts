/*
 * The parts of Ionic that only lazy pages need. They share one chunk, which compresses better than a chunk for each.
 * Never import this file in code of the initial bundle.
 */
export { ActionSheetController } from '@ionic/angular/action-sheet-controller';
export { IonBackButton } from '@ionic/angular/ion-back-button';
export { IonCard } from '@ionic/angular/ion-card';
export { IonCardContent } from '@ionic/angular/ion-card-content';
export { IonCheckbox } from '@ionic/angular/ion-checkbox';
export { IonChip } from '@ionic/angular/ion-chip';
export { IonDatetime } from '@ionic/angular/ion-datetime';
export { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
export { IonInput } from '@ionic/angular/ion-input';
export { IonModal } from '@ionic/angular/ion-modal';
export { IonProgressBar } from '@ionic/angular/ion-progress-bar';
export { IonRadio } from '@ionic/angular/ion-radio';
export { IonRadioGroup } from '@ionic/angular/ion-radio-group';
export { IonRange } from '@ionic/angular/ion-range';
export { IonRefresher } from '@ionic/angular/ion-refresher';
export { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
export { IonSearchbar } from '@ionic/angular/ion-searchbar';
export { IonSegment } from '@ionic/angular/ion-segment';
export { IonSegmentButton } from '@ionic/angular/ion-segment-button';
export { IonSegmentContent } from '@ionic/angular/ion-segment-content';
export { IonSegmentView } from '@ionic/angular/ion-segment-view';
export { IonSelect } from '@ionic/angular/ion-select';
export { IonSelectOption } from '@ionic/angular/ion-select-option';
export { IonTextarea } from '@ionic/angular/ion-textarea';
export { IonToggle } from '@ionic/angular/ion-toggle';
