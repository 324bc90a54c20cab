/** The part of PGlite's access to the disk that depends on the size of files. */
export interface DiskOperations {
  stream_ops: {
    llseek(stream: OpenFile, offset: number, whence: number): number;
    write(stream: OpenFile, buffer: unknown, offset: number, length: number, position: number): number;
    setattr(stream: OpenFile, attributes: unknown): void;
    fsync?(stream: OpenFile): number;
  };
  node_ops: { setattr(file: object, attributes: unknown): void };
}

interface OpenFile {
  /** The file's descriptor. */
  nfd: number;
  /** Stands for the file, however often it is open. A new file with the same name has another one. */
  node: object;
}

const SEEK_END = 2;

/**
 * Remembers the sizes of the database's files. To plan a query, PostgreSQL asks for the size of every index of the table,
 * which took a tenth of all its time. Only this process changes the files, because it has locked their folder.
 */
export function cacheFileSizes({ stream_ops, node_ops }: DiskOperations): void {
  const sizes = new WeakMap<object, number>();
  const { llseek, write, setattr } = stream_ops;
  const { setattr: setAttributesByPath } = node_ops;

  stream_ops.llseek = (stream, offset, whence) => {
    if (whence !== SEEK_END) return llseek(stream, offset, whence);
    const size = sizes.get(stream.node) ?? llseek(stream, 0, SEEK_END);
    sizes.set(stream.node, size);
    return size + offset;
  };
  stream_ops.write = (stream, buffer, offset, length, position) => {
    const size = sizes.get(stream.node);
    // Unknown again if writing fails.
    sizes.delete(stream.node);
    const written = write(stream, buffer, offset, length, position);
    if (size !== undefined) sizes.set(stream.node, Math.max(size, position + written));
    return written;
  };
  // These can shorten a file.
  stream_ops.setattr = (stream, attributes) => {
    sizes.delete(stream.node);
    setattr(stream, attributes);
  };
  node_ops.setattr = (file, attributes) => {
    sizes.delete(file);
    setAttributesByPath(file, attributes);
  };
}
