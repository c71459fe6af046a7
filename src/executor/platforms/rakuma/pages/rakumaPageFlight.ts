import { isJsonObject, type JsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';

/** Rakuma's pages carry their data in a stream of numbered lines. */
export type FlightLine = {
  readonly lineNumber: string;
  readonly lineBody: string;
  readonly isTextLine: boolean;
};

const HEAD_LENGTH = 24;
const FORM_VALUES_MARKER = '"itemFormValues"';
const LINE_REFERENCE = /^\$[0-9a-f]+$/;

/** Ends before a text line that is cut off. */
export function flightLinesOf(flight: string): readonly FlightLine[] {
  const lines: FlightLine[] = [];
  let position = 0;
  while (position < flight.length) {
    const head = /^([0-9a-f]+):/.exec(flight.slice(position, position + HEAD_LENGTH));
    const lineNumber = head?.[1];
    const start = position + (head?.[0].length ?? 0);
    const textHead = head && /^T([0-9a-f]+),/.exec(flight.slice(start, start + HEAD_LENGTH));
    if (lineNumber && textHead) {
      const textStart = start + textHead[0].length;
      const end = endOfBytes(flight, textStart, Number.parseInt(textHead[1] ?? '', 16));
      if (end === null) break;
      lines.push({ lineNumber, lineBody: flight.slice(textStart, end), isTextLine: true });
      position = end;
      continue;
    }
    const lineFeed = flight.indexOf('\n', start);
    const end = lineFeed === -1 ? flight.length : lineFeed;
    if (lineNumber) {
      lines.push({ lineNumber, lineBody: flight.slice(start, end), isTextLine: false });
    }
    position = end + 1;
  }
  return lines;
}

/** Null when no character ends there. */
function endOfBytes(text: string, start: number, byteLength: number): number | null {
  let position = start;
  let byteCount = 0;
  while (byteCount < byteLength && position < text.length) {
    const codePoint = text.codePointAt(position) ?? 0;
    byteCount += codePoint < 0x80 ? 1 : codePoint < 0x800 ? 2 : codePoint < 0x10000 ? 3 : 4;
    position += codePoint > 0xffff ? 2 : 1;
  }
  return byteCount === byteLength ? position : null;
}

export function isLineReference(value: unknown): value is string {
  return typeof value === 'string' && LINE_REFERENCE.test(value);
}

export function textOfLineReference(
  lines: readonly FlightLine[],
  reference: string,
): string | null {
  const [line, ...others] = lines.filter(({ lineNumber }) => lineNumber === reference.slice(1));
  if (!line || others.length > 0) return null;
  if (line.isTextLine) return line.lineBody;
  const value = parsedJsonOf(line.lineBody);
  return typeof value === 'string' ? value : null;
}

type FlightProps = JsonObject & { readonly itemFormValues: JsonObject };

export function flightPropsWithFormValuesOf(flight: string): FlightProps | null {
  const marker = flight.indexOf(FORM_VALUES_MARKER);
  if (marker === -1) return null;
  const lines = flightLinesOf(flight);
  const props = propsOfWholeLine(flight, marker) ?? propsOfLines(lines);
  if (!props) return null;
  const formValues = Object.entries(props.itemFormValues).map(([name, value]) => [
    name,
    formValueOf(lines, value),
  ]);
  return { ...props, itemFormValues: Object.fromEntries(formValues) };
}

function formValueOf(lines: readonly FlightLine[], value: unknown): unknown {
  if (isLineReference(value)) return textOfLineReference(lines, value) ?? undefined;
  // A text that itself begins with "$" comes with a second one.
  return typeof value === 'string' && value.startsWith('$$') ? value.slice(1) : value;
}

function propsOfWholeLine(flight: string, marker: number): FlightProps | null {
  const end = flight.indexOf('\n', marker);
  const line = flight.slice(flight.lastIndexOf('\n', marker) + 1, end === -1 ? flight.length : end);
  const head = /^[0-9a-fA-F]+:/.exec(line);
  return head && propsIn(parsedJsonOf(line.slice(head[0].length)));
}

/** Also finds a line that follows a text line directly. */
function propsOfLines(lines: readonly FlightLine[]): FlightProps | null {
  const line = lines.find(
    ({ isTextLine, lineBody }) => !isTextLine && lineBody.includes(FORM_VALUES_MARKER),
  );
  return line ? propsIn(parsedJsonOf(line.lineBody)) : null;
}

function propsIn(value: unknown): FlightProps | null {
  let level = [value];
  while (level.length > 0) {
    const props = level.find(isPropsWithFormValues);
    if (props) return props;
    level = level.flatMap((member) =>
      typeof member === 'object' && member !== null ? Object.values(member) : [],
    );
  }
  return null;
}

function isPropsWithFormValues(value: unknown): value is FlightProps {
  return isJsonObject(value) && isJsonObject(value.itemFormValues);
}
