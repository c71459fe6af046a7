import { expect, test } from 'vitest';
import { PcClock } from './pcClock.ts';

const HOUR = 60;
const START = 100 * HOUR;

type Step = readonly [
  'passes' | 'sleeps' | 'is set' | 'hears the server' | 'hears a server without a clock',
  minutes: number,
];

/** Runs the steps after something was noted, ten minutes after the start. All times are minutes. */
function passedAfter(steps: readonly Step[], notedAt = START + 10): number {
  let clockMinutes = START;
  let uptimeMinutes = 7;
  let serverMinutes = START;
  const clock = new PcClock({
    clock: () => clockMinutes * 60_000,
    uptime: () => uptimeMinutes * 60_000,
  });
  const allSteps: readonly Step[] = [['passes', 10], ...steps];
  for (const [kind, minutes] of allSteps) {
    const sentAt = clock.now();
    clockMinutes += minutes;
    if (kind !== 'is set') serverMinutes += minutes;
    if (kind === 'passes') uptimeMinutes += minutes;
    clock.now();
    if (kind === 'hears the server')
      clock.receiveServerNow(new Date(serverMinutes * 60_000), sentAt);
    if (kind === 'hears a server without a clock')
      clock.receiveServerNow(clock.serverNow(), sentAt);
  }
  const noted = new Date(notedAt * 60_000);
  return (clock.nowAfter(noted).getTime() - noted.getTime()) / 60_000;
}

test.each<[string, readonly Step[], number]>([
  ['nobody sets the clock', [['passes', 3]], 3],
  [
    'it is set ahead',
    [
      ['passes', 3],
      ['is set', 24 * HOUR],
      ['passes', 2],
    ],
    5,
  ],
  [
    'it is set back',
    [
      ['passes', 3],
      ['is set', -9 * HOUR],
      ['passes', 2],
    ],
    5,
  ],
  [
    'it is set wrong and right again',
    [
      ['is set', -24 * HOUR],
      ['passes', 4],
      ['is set', 24 * HOUR],
    ],
    4,
  ],
  [
    'the PC sleeps',
    [
      ['passes', 3],
      ['sleeps', 8 * HOUR],
      ['passes', 2],
    ],
    5,
  ],
  [
    'the PC sleeps, and the server tells its time before and after',
    [
      ['hears the server', 0],
      ['sleeps', 8 * HOUR],
      ['hears the server', 0],
    ],
    8 * HOUR,
  ],
  [
    'the clock is set, and the server tells its time before and after',
    [
      ['hears the server', 0],
      ['is set', 8 * HOUR],
      ['passes', 2],
      ['hears the server', 0],
    ],
    2,
  ],
  [
    'it is set back, and the server never tells its time',
    [
      ['hears a server without a clock', 0],
      ['is set', -9 * HOUR],
      ['passes', 2],
      ['hears a server without a clock', 0],
    ],
    2,
  ],
])(
  'what was noted in this run of Selvio is as old as it surely is: %s',
  (_name, steps, minutes) => {
    expect(passedAfter(steps)).toBe(minutes);
  },
);

/** After the correction, the noted time lies a little ahead of the clock. */
test.each<[string, readonly Step[], number]>([
  ['', [], START + 10],
  [', as the PC woke', [['sleeps', 8 * HOUR]], START + 10 + 8 * HOUR],
])(
  'what was noted right before the system corrects its clock a little%s is as new as before',
  (_name, steps, notedAt) => {
    expect(passedAfter([...steps, ['is set', -0.0125]], notedAt)).toBe(-0.0125);
  },
);

test.each<[string, number, readonly Step[], number]>([
  ['long ago', START - 5 * HOUR, [], 5 * HOUR + 10],
  ['long ago, and the clock is set ahead', START - 5, [['is set', 24 * HOUR]], 15],
  ['by a clock that was ahead', START + 9 * HOUR, [['passes', 3]], 13],
  [
    'while this clock was wrong, by the right one',
    START + 24 * HOUR,
    [
      ['is set', 24 * HOUR],
      ['passes', 3],
    ],
    13,
  ],
])('what an earlier run has noted %s', (_name, notedAt, steps, minutes) => {
  expect(passedAfter(steps, notedAt)).toBe(minutes);
});

test("the server's time is known by a wrong clock, and a right one needs no correction", () => {
  let now = 0;
  const clock = new PcClock({ clock: () => now, uptime: () => 0 });
  const sentAt = clock.now();
  const serverNow = new Date(-9 * HOUR * 60_000);
  clock.receiveServerNow(serverNow, sentAt);
  expect(clock.serverNow()).toEqual(serverNow);
  now = serverNow.getTime();
  expect(clock.serverNow()).toEqual(serverNow);
});
