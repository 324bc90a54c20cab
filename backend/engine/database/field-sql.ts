/**
 * A field of a document in SQL: 'payment.mode' → data->'payment'->'mode'. An index is only used where a query spells
 * the field exactly as the index does, so both take it from here.
 */
export const fieldSql = (field: string) =>
  field === '$id'
    ? 'id'
    : 'data' +
      field
        .split('.')
        .map(name => `->'${name.replaceAll("'", "''")}'`)
        .join('');
