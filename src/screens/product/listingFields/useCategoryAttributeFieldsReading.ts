import { useEffect, useState } from 'react';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { CategoryAttributeFieldsPort } from '#screens/server/listingFields/categoryAttributeServers.ts';
import {
  type CategoryAttributeFieldsReading,
  CategoryAttributeFieldsReadingKind,
} from './categoryAttributeSection.ts';

/** The last reading stays until the next one is answered; it tells which category it is for. */
export function useCategoryAttributeFieldsReading(
  port: CategoryAttributeFieldsPort,
  {
    platformCode,
    platformName,
    categoryId,
  }: {
    readonly platformCode: string;
    readonly platformName: string;
    readonly categoryId: string | null;
  },
): CategoryAttributeFieldsReading {
  const [reading, setReading] = useState<CategoryAttributeFieldsReading>({
    kind: CategoryAttributeFieldsReadingKind.READING,
  });
  useEffect(() => {
    if (categoryId === null) return;
    let isWanted = true;
    port.readCategoryAttributeFields(platformCode, categoryId).then((answer) => {
      if (!isWanted) return;
      setReading(
        answer.kind === ServerAnswerKind.DONE
          ? {
              kind: CategoryAttributeFieldsReadingKind.READ,
              categoryId,
              fieldsOfCategory: answer.doneBody,
            }
          : {
              kind: CategoryAttributeFieldsReadingKind.UNREADABLE,
              categoryId,
              notice: noticeOfFailedAnswer(answer, { platformName }),
            },
      );
    });
    return () => {
      isWanted = false;
    };
  }, [port, platformCode, platformName, categoryId]);
  return reading;
}
