/*
 * Runs the screen checks on the shopper's routes, with the shopper's visits.
 */
import { readRouteTable } from './route-tables.ts';
import { shopperVisits } from './shopper-visits.ts';
import { testScreens } from './test-screens.ts';

testScreens(readRouteTable('shopper'), 'shopper', shopperVisits);
