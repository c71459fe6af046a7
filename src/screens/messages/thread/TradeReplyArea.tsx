import { useSyncExternalStore } from 'react';
import type { OpenedThread } from '#screens/catalogue/trades/messageLines.ts';
import { replyBoxViewOf, replyStepAt } from '#screens/catalogue/trades/replySteps.ts';
import { ReplyBox } from '#screens/kit/answers/ReplyBox.tsx';
import { ReplyAreaKind } from '../executorPort/openedThreadView.ts';
import { sendTradeReply, type TradeReplyPorts } from '../reply/tradeReplySending.ts';
import { replyStepOf } from '../reply/tradeReplySteps.ts';
import { ReplyOnPlatformLine } from './openedThreadPieces.tsx';

type ReplyInputs = { readonly ports: TradeReplyPorts; readonly listedOne: OpenedThread };

export function TradeReplyArea({
  replyAreaKind,
  ...inputs
}: ReplyInputs & { readonly replyAreaKind: ReplyAreaKind }) {
  switch (replyAreaKind) {
    case ReplyAreaKind.NONE:
      return null;
    case ReplyAreaKind.REPLY_ON_PLATFORM:
      return <ReplyOnPlatformLine thread={inputs.listedOne} />;
    case ReplyAreaKind.REPLY_BOX:
      return <ReplyBoxOfThread {...inputs} />;
  }
}

/** Listens to the replies by itself, so that a letter typed does not draw the whole screen anew. */
function ReplyBoxOfThread({ ports, listedOne }: ReplyInputs) {
  const { clock, replySteps } = ports;
  const { lineIdentity } = listedOne;
  const progress = useSyncExternalStore(replySteps.listenForChange, replySteps.readProgress);
  const step = replyStepAt(replyStepOf(progress, lineIdentity), clock.now());
  return (
    <ReplyBox
      draft={step.draft}
      view={replyBoxViewOf(step)}
      inputLabel="返すメッセージ"
      onDraftChange={(draft) => replySteps.changeDraftOf(lineIdentity, draft)}
      onSend={() => void sendTradeReply(ports, listedOne)}
    />
  );
}
