import { useCallback, useState } from 'react';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ContentTemplate } from '#screens/catalogue/settings/contentTemplateForm.ts';
import { useReadingUntilRead } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { ContentTemplateServerPort } from '#screens/server/product/contentTemplateServer.ts';
import { keptContentTemplateIdOf } from './contentTemplateChoices.ts';

/** The seller's templates and the one that is chosen. A reading that fails leaves both as they are. */
export function useContentTemplateChoice(serverPort: ContentTemplateServerPort | undefined) {
  const [contentTemplates, setContentTemplates] = useState<readonly ContentTemplate[] | null>(null);
  const [chosenContentTemplateId, setChosenContentTemplateId] = useState<number | null>(null);

  const readContentTemplates = useCallback(async () => {
    const answer = await serverPort?.readContentTemplates();
    if (answer?.kind === ServerAnswerKind.DONE) {
      setContentTemplates(answer.doneBody);
      setChosenContentTemplateId((chosenId) => keptContentTemplateIdOf(chosenId, answer.doneBody));
    }
    return answer;
  }, [serverPort]);
  useReadingUntilRead(readContentTemplates);

  return {
    isAvailable: serverPort !== undefined,
    isBeingRead: serverPort !== undefined && contentTemplates === null,
    contentTemplates: contentTemplates ?? NO_TEMPLATES,
    chosenContentTemplateId,
    setChosenContentTemplateId,
    readContentTemplates,
    /** Waits for the templates where they haven't been read yet: the default one isn't known before. */
    readChoiceToSend: async () => {
      const answer = contentTemplates ? undefined : await readContentTemplates();
      return {
        contentTemplateId:
          answer?.kind === ServerAnswerKind.DONE
            ? keptContentTemplateIdOf(null, answer.doneBody)
            : chosenContentTemplateId,
        /** Why nothing may be sent yet. Other failures of the reading may last, and hold up nothing. */
        notice: answer?.kind === ServerAnswerKind.NOT_REACHED ? noticeOfFailedAnswer(answer) : null,
      };
    },
  };
}

const NO_TEMPLATES: readonly ContentTemplate[] = [];
