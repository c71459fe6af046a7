// Without an address in package-lock.json npm first reads the description of each package, which takes
// longer than all the rest. The address names no registry: npm puts in the one of its own settings.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const file = join(import.meta.dirname, '../package-lock.json');
const text = readFileSync(file, 'utf8');
const lock = JSON.parse(text);
for (const [path, entry] of Object.entries(lock.packages)) {
  if (!path || entry.link || entry.inBundle) continue;
  const name = entry.name ?? path.slice(path.lastIndexOf('node_modules/') + 'node_modules/'.length);
  const { version, resolved: _, ...rest } = entry;
  const archive = `${name.slice(name.indexOf('/') + 1)}-${version}.tgz`;
  const resolved = `https://registry.invalid/${name}/-/${archive}`;
  lock.packages[path] = { version, resolved, ...rest };
}
const addressed = `${JSON.stringify(lock, null, 2)}\n`;
if (addressed !== text) writeFileSync(file, addressed);
