import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import {
  connectMainWindowFailureCounting,
  createFailureReportingPort,
  reportError,
} from './reportError.ts';

const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});

beforeEach(() => void warn.mockClear());

test('failures wait for the counting, the newest hundred in their order', () => {
  for (let number = 0; number <= 100; number += 1) reportError({ op: `op${number}`, error: '' });
  const counted: string[] = [];
  const disconnect = connectMainWindowFailureCounting(
    ({ operationName }) => void counted.push(operationName),
  );
  expect([counted.length, counted[0], counted.at(-1)]).toEqual([100, 'op1', 'op100']);
  reportError({ op: 'atOnce', error: '' });
  expect(counted.at(-1)).toBe('atOnce');

  const takingOver = vi.fn();
  onTestFinished(connectMainWindowFailureCounting(takingOver));
  disconnect();
  reportError({ op: 'afterwards', error: '' });
  expect(takingOver).toHaveBeenCalledOnce();
});

test('no credentials are counted or logged', () => {
  const counting = vi.fn();
  onTestFinished(connectMainWindowFailureCounting(counting));
  createFailureReportingPort().reportFailure({
    operationName: 'open_public_page',
    description: 'refused: password=hunter2',
    details: { answer: { access_token: 'abc' }, refusalCode: null },
  });
  expect(counting).toHaveBeenCalledWith({
    reportedPlatformCode: null,
    operationName: 'open_public_page',
    failureTexts: ['refused: [REDACTED]', '{"[REDACTED]}', 'null'],
  });
  expect(warn).toHaveBeenCalledWith('[失敗の報告] APP|open_public_page|Error: refused: [REDACTED]');
});

test('a report never throws', () => {
  const disconnect = connectMainWindowFailureCounting(() => {
    throw new Error('full');
  });
  onTestFinished(disconnect);
  reportError({ op: 'op', error: null });
  expect(warn).toHaveBeenCalledWith('[失敗の報告] 数えられなかった', 'Error');
});
