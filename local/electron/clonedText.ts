import { base64OfBytes, bytesOfBase64 } from '#executor/platformSessions/requests/base64Bytes.ts';

/**
 * Values as text between the processes, copied the way a structured clone copies them. Cycles are the
 * exception: they fail.
 */
export function clonedTextOf(value: unknown): string {
  return JSON.stringify(packed(cloneOf(value)));
}

export function valueOfClonedText(text: string): unknown {
  return unpacked(JSON.parse(text));
}

type Packed = null | string | number | boolean | Packed[] | { [name: string]: Packed };

/** A record with this one key stands for a value that JSON has no form for. */
const MARK = '$';

const BYTE_VIEWS = {
  Uint8Array,
  Int8Array,
  Uint8ClampedArray,
  Uint16Array,
  Int16Array,
  Uint32Array,
  Int32Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
} as const;

function cloneOf(value: unknown): unknown {
  try {
    return structuredClone(value);
  } catch {
    throw notCloneable();
  }
}

function notCloneable(): Error {
  return new Error('An object could not be cloned.');
}

function marked(kind: string, ...values: Packed[]): Packed {
  return { [MARK]: [kind, ...values] };
}

function packed(value: unknown): Packed {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return value;
  if (typeof value === 'number') {
    return Number.isFinite(value) ? value : marked('number', String(value));
  }
  if (value === undefined) return marked('undefined');
  if (typeof value === 'bigint') return marked('bigint', String(value));
  if (Array.isArray(value)) return Array.from(value, packed);
  if (value instanceof Date) return marked('date', packed(value.getTime()));
  if (value instanceof RegExp) return marked('pattern', value.source, value.flags);
  if (value instanceof Map)
    return marked(
      'map',
      Array.from(value, (entry) => packed(entry)),
    );
  if (value instanceof Set) return marked('set', Array.from(value, packed));
  if (value instanceof Error) {
    return marked('error', value.name, value.message, value.stack ?? '');
  }
  if (value instanceof ArrayBuffer) return marked('buffer', base64OfBytes(new Uint8Array(value)));
  if (ArrayBuffer.isView(value)) {
    const bytes = new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
    return marked('view', value[Symbol.toStringTag as never] as string, base64OfBytes(bytes)); // every view has its name there
  }
  if (Object.getPrototypeOf(value) !== Object.prototype) throw notCloneable();
  const entries = Object.entries(value).map(([name, member]) => [name, packed(member)] as const);
  const record = Object.fromEntries(entries);
  return MARK in record ? marked('record', record) : record;
}

function unpacked(value: Packed): unknown {
  if (value === null || typeof value !== 'object') return value;
  if (Array.isArray(value)) return value.map(unpacked);
  const content = value[MARK];
  return Array.isArray(content) ? unmarked(content) : recordOf(value);
}

function recordOf(value: { [name: string]: Packed }): unknown {
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [name, unpacked(member)]),
  );
}

function unmarked([kind, first = null, second = null, third = null]: Packed[]): unknown {
  switch (kind) {
    case 'number':
      return Number(first);
    case 'undefined':
      return undefined;
    case 'bigint':
      return BigInt(String(first));
    case 'date':
      return new Date(Number(unpacked(first)));
    case 'pattern':
      return new RegExp(String(first), String(second));
    case 'map':
      return new Map(unpacked(first) as [unknown, unknown][]); // packed as a list of entries
    case 'set':
      return new Set(unpacked(first) as unknown[]); // packed as a list
    case 'error':
      return Object.assign(new Error(String(second)), {
        name: String(first),
        stack: String(third),
      });
    case 'buffer':
      return bytesOfBase64(String(first)).buffer;
    case 'view': {
      const bytes = bytesOfBase64(String(second));
      if (first === 'DataView') return new DataView(bytes.buffer);
      return new BYTE_VIEWS[first as keyof typeof BYTE_VIEWS](bytes.buffer); // named by its own kind
    }
    default:
      return recordOf(first as { [name: string]: Packed }); // 'record' is the only kind left
  }
}
