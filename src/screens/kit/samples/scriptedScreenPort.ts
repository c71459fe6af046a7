import { ScreenFrameErrorNumber } from '#screens/catalogue/errors/screenFrameErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';

/**
 * A screen's port that answers from a script, for sample scenes and tests. Calling an operation that
 * the script does not answer fails; `absentOperations` are the optional ones that the scene lacks.
 */
export function createScriptedScreenPort<Port extends object>(
  script: Partial<Port>,
  { absentOperations = [] }: { readonly absentOperations?: readonly (keyof Port)[] } = {},
): Port {
  // `then` is asked of everything that is awaited.
  const absentNames: readonly PropertyKey[] = [...absentOperations, 'then'];
  const port = new Proxy(script, {
    get(answers, operationName) {
      if (operationName in answers) return Reflect.get(answers, operationName);
      if (typeof operationName === 'symbol' || absentNames.includes(operationName))
        return undefined;
      return () => {
        throw new CallerMistakeError(ScreenFrameErrorNumber.UNSCRIPTED_SCREEN_OPERATION, {
          operationName,
        });
      };
    },
  });
  return port as Port; // what the script leaves out fails when it is called
}
