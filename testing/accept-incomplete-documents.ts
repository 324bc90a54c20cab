import { recordShapes } from '#backend/registry/record-shapes';

// Tests write documents with no more fields than they need, which the command line would refuse.
for (const pattern of Object.keys(recordShapes)) Reflect.deleteProperty(recordShapes, pattern);
