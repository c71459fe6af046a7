import { useCallback, useState } from 'react';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ContentTemplate } from '#screens/catalogue/settings/contentTemplateForm.ts';
import { useReadingUntilRead } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { ContentTemplateServerPort } from '#screens/server/product/productServerPorts.ts';
import { keptContentTemplateIdOf } from './contentTemplateChoices.ts';

/** The seller's templates and the one that is chosen. A reading that fails leaves both as they are. */
export function useContentTemplateChoice(serverPort: ContentTemplateServerPort | undefined) {
  const [contentTemplates, setContentTemplates] = useState<readonly ContentTemplate[]>([]);
  const [chosenContentTemplateId, setChosenContentTemplateId] = useState<number | null>(null);

  const readContentTemplates = useCallback(async () => {
    if (!serverPort) return true;
    const answer = await serverPort.readContentTemplates();
    if (answer.kind !== ServerAnswerKind.DONE) return false;
    setContentTemplates(answer.doneBody);
    setChosenContentTemplateId((chosenId) => keptContentTemplateIdOf(chosenId, answer.doneBody));
    return true;
  }, [serverPort]);
  useReadingUntilRead(readContentTemplates);

  return {
    isAvailable: serverPort !== undefined,
    contentTemplates,
    chosenContentTemplateId,
    setChosenContentTemplateId,
    readContentTemplates,
  };
}
