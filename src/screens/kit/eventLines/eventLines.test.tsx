import { BellIcon } from 'lucide-react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import {
  EventLineActionKind,
  EventMarkTone,
  EventOperationWeight,
} from '#screens/catalogue/lists/eventLinePolicy.ts';
import { UNREADABLE_SAMPLE_PHOTO } from '#screens/kit/samples/samplePhotos.ts';
import { EventGroup } from './EventGroup.tsx';
import { EventLine, type EventLineAction, type EventLineInputs } from './EventLine.tsx';

const MERCARI = { platformCode: 'MERCARI', platformName: 'メルカリ' };

const lineWith = (inputs: Partial<EventLineInputs>) => (
  <EventGroup groupName="要対応" count={1}>
    <EventLine
      markIcon={<BellIcon />}
      markTone={EventMarkTone.PLAIN}
      title="売れました"
      timeText="昨日"
      action={{ kind: EventLineActionKind.NONE }}
      {...inputs}
    />
  </EventGroup>
);

test.each([
  { platform: MERCARI, logos: 1 },
  { platform: null, logos: 0 },
])('a photo that cannot be read gives way to $logos logo', async ({ platform, logos }) => {
  draw(lineWith({ subject: { name: 'コート', imageUrl: UNREADABLE_SAMPLE_PHOTO, platform } }));
  await expect.poll(() => document.querySelectorAll('[data-event-subject-image]').length).toBe(0);
  expect(document.querySelectorAll('[data-event-subject-platform]')).toHaveLength(logos);
});

test('an operation that cannot be carried out is not started, and one on its way not again', async () => {
  const started: string[] = [];
  const operations = (state: object): EventLineAction => ({
    kind: EventLineActionKind.OPERATIONS,
    primaryOperation: {
      label: '取り下げる',
      weight: EventOperationWeight.SETTLING,
      onPress: () => started.push('取り下げる'),
      ...state,
    },
    quietOperation: null,
  });
  const button = page.getByRole('button', { name: '取り下げる' });
  const drawAnew = draw(lineWith({ action: operations({ isSending: true }) }));
  await button.click({ force: true });
  drawAnew(lineWith({ action: operations({ unavailableReason: 'メイン PC が動いていません' }) }));
  await button.click({ force: true });
  await expect.element(button).toHaveAccessibleDescription('メイン PC が動いていません');
  expect(started).toEqual([]);
  drawAnew(lineWith({ action: operations({ unavailableReason: null }) }));
  await button.click();
  expect(started).toEqual(['取り下げる']);
});
