/**
 * The SQL expression for a document field: 'payment.mode' → data->'payment'->'mode'. An expression index is used only
 * if the query has the identical expression, so queries and indexes both build it here.
 */
export const fieldSql = (field: string) =>
  field === '$id'
    ? 'id'
    : 'data' +
      field
        .split('.')
        .map(name => `->'${name.replaceAll("'", "''")}'`)
        .join('');
