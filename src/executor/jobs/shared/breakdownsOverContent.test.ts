import { expect, test } from 'vitest';
import { triageOfStatus } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { BreakdownsOverContent } from './breakdownsOverContent.ts';
import { PlatformAnswers } from './platformAnswers.ts';

const HOUR = 3_600_000;
const turnedAway = {
  ...triageOfStatus(403),
  meaning: PlatformResponseMeaning.UNKNOWN,
  exchangeClue: { endpoint: 'POST items', httpStatus: 403 },
};

test.each([
  ['answers everything else', true, 24, 1],
  ['answers everything else, to a PC that is started each half hour', true, 0.5, 1],
  ['is down', false, 24, 24],
])(
  'a listing that a marketplace turns away is refused when it %s',
  async (_name, isAnswering, hoursBetweenStarts, refusedAfterHours) => {
    const deviceStorage = new LocalStorageDeviceStorage(newMemoryStorage());
    const sent = { platformCode: 'RAKUMA', name: 'listing 7', content: { title: 'お茶' } };
    let platformAnswers = new PlatformAnswers();
    let breakdowns = new BreakdownsOverContent({ deviceStorage, platformAnswers });
    let now = 0;
    const isRefused = () => breakdowns.isJudgement(sent, turnedAway, new Date(now));
    while (!(await isRefused())) {
      now += HOUR / 6;
      if (now % (hoursBetweenStarts * HOUR) === 0) {
        platformAnswers = new PlatformAnswers();
        breakdowns = new BreakdownsOverContent({ deviceStorage, platformAnswers });
      }
      if (isAnswering) platformAnswers.receiveAnswer('RAKUMA', new Date(now));
    }
    expect(now / HOUR).toBe(refusedAfterHours);
  },
);
