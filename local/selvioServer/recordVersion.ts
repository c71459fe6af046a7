import { randomUUID } from 'node:crypto';
import { settled } from './settled.ts';

const versions = new WeakMap<object, string>();

/** Another text as soon as anything in the record is another: a record that stays the same is never copied. */
export function versionOf(record: object): string {
  const kept = settled(record);
  const version = versions.get(kept) ?? randomUUID();
  versions.set(kept, version);
  return version;
}
