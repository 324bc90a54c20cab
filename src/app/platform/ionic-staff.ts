/** The parts of Ionic that only staff screens need. Shoppers do not download them. */
export type { ReorderEndCustomEvent } from '@ionic/angular';
export { IonItemOption } from '@ionic/angular/ion-item-option';
export { IonItemOptions } from '@ionic/angular/ion-item-options';
export { IonItemSliding } from '@ionic/angular/ion-item-sliding';
export { IonReorder } from '@ionic/angular/ion-reorder';
export { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
