import { AiGenerationState } from '#screens/catalogue/product/listingStateEnums.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { AI_WRITING_LANE } from '#screens/productFields/productSavingPlaces.ts';
import { isContentSaveLineShown } from '../fields/contentSaveActionsView.ts';
import { AiRegenerationPanel } from './AiRegenerationPanel.tsx';
import { AiGenerationNoticeKind, aiGenerationNoticeOf } from './aiGeneration.ts';
import { ContentSaveActions, type ContentSaveDestinations } from './ContentSaveActions.tsx';
import type { ProductContentEditing } from './ProductContentEditingScope.tsx';

type EditingInputs = { readonly editing: ProductContentEditing };

/** The button, while there is something for it to do. */
export function ContentSaveLine({
  editing,
  destinations,
}: EditingInputs & { readonly destinations?: ContentSaveDestinations | undefined }) {
  const { hasUnsavedChanges, isSaving, isEditable, save } = editing;
  const isShown = isContentSaveLineShown({
    areAllFieldsSavedOnLeaving: editing.isSavedOnLeavingField,
    hasUnsavedChanges,
    isSaving,
  });
  if (!isEditable || !isShown) return null;
  return (
    <ContentSaveActions
      hasUnsavedChanges={hasUnsavedChanges}
      isSaving={isSaving}
      onSave={save}
      destinations={destinations}
    />
  );
}

export function ContentSavingNotice({ editing: { savingNotice } }: EditingInputs) {
  return savingNotice && <ScreenNoticeLine notice={savingNotice} />;
}

export function AiGenerationLine({ editing: { isContentEditingLocked, content } }: EditingInputs) {
  const notice = aiGenerationNoticeOf(
    isContentEditingLocked ? AiGenerationState.RUNNING : content.aiGenerationState,
  );
  if (!notice) return null;
  return notice.kind === AiGenerationNoticeKind.FAILED ? (
    <ScreenNoticeLine notice={notice.notice} tone="warning" />
  ) : (
    <p role="status" className="text-xs text-ink-soft">
      {notice.text}
    </p>
  );
}

export function ContentRegeneration({ editing }: EditingInputs) {
  const { ports, account } = editing;
  const generationPort = ports.aiGenerationServerPort;
  if (!generationPort) return null;
  return (
    <AiRegenerationPanel
      aiGenerationPort={{
        generateProductContent: (...request) =>
          account.enqueue(AI_WRITING_LANE, () => generationPort.generateProductContent(...request)),
      }}
      contentTemplatePort={ports.contentTemplateServerPort}
      productId={editing.productId}
      content={editing.content}
      isAwaitingAnswer={editing.isRegenerationAwaited}
      onAwaitingAnswerChange={editing.setIsRegenerationAwaited}
      onRegenerated={editing.afterRegenerated}
    />
  );
}
