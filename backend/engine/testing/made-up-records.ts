/* eslint-disable @typescript-eslint/no-explicit-any -- the tests store whatever they need */

/** The collections and jobs that tests of the store make up, because the store knows nothing about shops. */
declare module '#domain/cloud/document-types' {
  interface Records {
    'analytics/orders': any;
    'bulk/{id}': any;
    'endless/{id}': any;
    'filtered/{id}': any;
    'greetings/{id}': any;
    'groceries/{id}': any;
    'guarded/{id}': any;
    'lists/{id}/items/{item}': any;
    'notes/{id}': any;
    'own/{id}': any;
    'parcels/{id}': any;
    'payments/{id}': any;
    'people/{id}': any;
    'raw/{id}': any;
    'receipts/{id}': any;
    'samples/{id}': any;
    'seats/{id}': any;
    'shelves/{id}': any;
    'tags/{id}': any;
    'timestamps/{id}': any;
    'visits/{id}': any;
  }
}

declare module '#backend/engine/store/job' {
  interface Jobs {
    greet: { id: string; at?: Date };
    receipt: string | null;
  }
}

export {};
