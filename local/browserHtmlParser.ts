// Node.js has no parser of HTML. This one reads as a browser does, and is loaded when it is first asked for.
import { createRequire } from 'node:module';

let parser: typeof DOMParser | undefined;

Object.defineProperty(globalThis, 'DOMParser', {
  configurable: true,
  get: () => {
    parser ??= new (createRequire(import.meta.url)('jsdom').JSDOM)('').window.DOMParser;
    return parser;
  },
});
