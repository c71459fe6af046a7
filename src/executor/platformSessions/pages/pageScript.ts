/**
 * The text of an expression that calls a function in a page. The function is text as well: a bundler
 * may make code of ours depend on names that no other page has. The value goes in as JSON within a
 * string, so nothing in it can be read as code.
 */
export function pageScriptOf(functionText: string, value: unknown = null): string {
  const valueText = JSON.stringify(JSON.stringify(value)).replace(
    /[<\u2028\u2029]/g,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
  return `(${functionText.trim()})(JSON.parse(${valueText}))`;
}
