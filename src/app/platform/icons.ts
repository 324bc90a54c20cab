import { addIcons } from 'ionicons';
import * as icons from './icon-list.ts';

addIcons(icons);
