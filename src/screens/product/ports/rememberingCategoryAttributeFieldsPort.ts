import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { CategoryAttributeFieldsPort } from './listingFieldServerPorts.ts';

/** Reads the details of a category once, for all sections that show them. A failure is read again. */
export function rememberingCategoryAttributeFieldsPort(
  port: CategoryAttributeFieldsPort,
): CategoryAttributeFieldsPort {
  const answerByCategory = new Map<
    string,
    ReturnType<CategoryAttributeFieldsPort['readCategoryAttributeFields']>
  >();
  return {
    readCategoryAttributeFields: (platformCode, categoryId) => {
      const category = JSON.stringify([platformCode, categoryId]);
      const known = answerByCategory.get(category);
      if (known) return known;
      const forget = () => answerByCategory.delete(category);
      const answer = port.readCategoryAttributeFields(platformCode, categoryId);
      answerByCategory.set(category, answer);
      answer.then(({ kind }) => kind === ServerAnswerKind.DONE || forget(), forget);
      return answer;
    },
  };
}
