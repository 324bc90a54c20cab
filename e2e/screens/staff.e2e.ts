/*
 * Runs the screen checks for three staff roles, each with its own route table, default user and
 * visits.
 */
import { readRouteTable } from './route-tables.ts';
import { adminVisits, deliveryVisits, vendorVisits } from './staff-visits.ts';
import { testScreens } from './test-screens.ts';

testScreens(readRouteTable('admin'), 'administrator', adminVisits);
testScreens(readRouteTable('delivery'), 'deliveryAgent', deliveryVisits);
testScreens(readRouteTable('vendor'), 'vendor', vendorVisits);
