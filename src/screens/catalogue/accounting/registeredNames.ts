import type { Confirmation } from '../confirmations/confirmation.ts';
import { fieldTextOf } from '../fields/templateFieldPolicy.ts';
import type { RegisteredTaxCsvName, TaxCsvSettings } from './taxCsvSettings.ts';
import {
  descriptionFieldNameOf,
  JournalLineRole,
  journalLineRoleNameOf,
  nameKindNameOf,
  TaxCsvNameKind,
} from './taxCsvVocabulary.ts';

export type RegisteredNameGroup = {
  readonly nameKind: TaxCsvNameKind;
  readonly kindName: string;
  readonly nameLines: readonly {
    readonly name: string;
    /** Null for a name that no line uses. */
    readonly inUseText: string | null;
  }[];
};

/** Something to put into a sub-account: a fact of the sale, or a registered name. */
export type SubAccountCandidate = {
  readonly candidateText: string;
  readonly isFieldChip: boolean;
  readonly template: string;
  readonly isChosen: boolean;
};

export const DELETE_CONFIRM_LABEL = '削除する';

export function registeredNameGroupsOf(
  registeredNames: readonly RegisteredTaxCsvName[],
  nameKinds: readonly TaxCsvNameKind[],
): readonly RegisteredNameGroup[] {
  return nameKinds
    .map((nameKind) => ({
      nameKind,
      kindName: nameKindNameOf(nameKind),
      nameLines: registeredNames
        .filter((registered) => registered.nameKind === nameKind)
        .map(({ name, journalLineRolesInUse }) => ({
          name,
          inUseText:
            journalLineRolesInUse.length === 0
              ? null
              : `${rolesTextOf(journalLineRolesInUse)}で使用中`,
        })),
    }))
    .filter((group) => group.nameLines.length > 0);
}

/** Null for a name that no line uses: it goes without a question. */
export function deletionConfirmationOf({
  name,
  nameKind,
  journalLineRolesInUse,
}: RegisteredTaxCsvName): Confirmation | null {
  return journalLineRolesInUse.length === 0
    ? null
    : {
        title: `「${name}」を削除しますか？`,
        description: `${rolesTextOf(journalLineRolesInUse)}の行の${nameKindNameOf(nameKind)}が「なし」になります。`,
        sections: [],
        confirmLabel: DELETE_CONFIRM_LABEL,
      };
}

export function subAccountCandidatesOf(
  currentTemplate: string,
  { subAccountFields, registeredNames }: TaxCsvSettings,
): readonly SubAccountCandidate[] {
  const fields = subAccountFields.flatMap(({ fieldCode }) => {
    const candidateText = descriptionFieldNameOf(fieldCode);
    return candidateText === null
      ? []
      : { candidateText, isFieldChip: true, template: fieldTextOf(fieldCode) };
  });
  const names = registeredNamesOfKind(registeredNames, TaxCsvNameKind.SUB_ACCOUNT).map((name) => ({
    candidateText: name,
    isFieldChip: false,
    template: name,
  }));
  return [...fields, ...names].map((candidate) => ({
    ...candidate,
    isChosen: candidate.template === currentTemplate,
  }));
}

/** A sub-account is written, not chosen. */
export function choosableNameKindsOf(
  nameKinds: readonly TaxCsvNameKind[],
): readonly TaxCsvNameKind[] {
  return nameKinds.filter((nameKind) => nameKind !== TaxCsvNameKind.SUB_ACCOUNT);
}

export function registeredNamesOfKind(
  registeredNames: readonly RegisteredTaxCsvName[],
  nameKind: TaxCsvNameKind,
): readonly string[] {
  return registeredNames
    .filter((registered) => registered.nameKind === nameKind)
    .map((registered) => registered.name);
}

function rolesTextOf(roles: readonly JournalLineRole[]): string {
  return Object.values(JournalLineRole)
    .filter((role) => roles.includes(role))
    .map(journalLineRoleNameOf)
    .join('・');
}
