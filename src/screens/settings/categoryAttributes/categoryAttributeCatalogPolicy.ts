import * as z from 'zod/mini';
import { SettingsScreenErrorNumber } from '#screens/catalogue/errors/settingsScreenErrorNumber.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { CategoryAttributeMasterName } from '#screens/catalogue/settings/categoryAttributeMasterName.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import { listOf, record } from '#shared/serverClient/serverRecords.ts';
import {
  type CategoryAttributeChoices,
  categoryAttributeChoicesOfMaster,
} from './categoryAttributeChoices.ts';

export enum CategoryAttributeMasterDeclarationKind {
  DECLARED = 'DECLARED',
  NO_MASTER = 'NO_MASTER',
  UNREADABLE = 'UNREADABLE',
}

export enum CategoryAttributeCatalogReadingKind {
  READ = 'READ',
  NOT_DECLARED = 'NOT_DECLARED',
  UNREADABLE = 'UNREADABLE',
}

/** What a marketplace asks of an item, over all categories. */
export type CategoryAttributeCatalogReading =
  | {
      readonly kind: CategoryAttributeCatalogReadingKind.READ;
      readonly masterName: CategoryAttributeMasterName;
      readonly attributeChoices: readonly CategoryAttributeChoices[];
    }
  | { readonly kind: CategoryAttributeCatalogReadingKind.NOT_DECLARED }
  | {
      readonly kind: CategoryAttributeCatalogReadingKind.UNREADABLE;
      readonly notice: CustomerNotice;
    };

type CategoryAttributeMasterDeclaration =
  | {
      readonly kind: CategoryAttributeMasterDeclarationKind.DECLARED;
      readonly masterName: CategoryAttributeMasterName;
    }
  | {
      readonly kind:
        | CategoryAttributeMasterDeclarationKind.NO_MASTER
        | CategoryAttributeMasterDeclarationKind.UNREADABLE;
    };

type NotRead = { readonly isRead: false };

export type CategoryAttributeMasterPort = {
  readonly readPlatformDeclarations: () => Promise<
    { readonly isRead: true; readonly declarations: unknown } | NotRead
  >;
  readonly readCategoryAttributeMaster: (
    masterName: CategoryAttributeMasterName,
  ) => Promise<{ readonly isRead: true; readonly master: unknown } | NotRead>;
};

/** Never rejects. */
export async function readCategoryAttributeCatalog(
  port: CategoryAttributeMasterPort,
  platformCode: string,
): Promise<CategoryAttributeCatalogReading> {
  const declared = await readingOf(port.readPlatformDeclarations);
  if (!declared.isRead) return UNREADABLE_CATALOG;
  const declaration = categoryAttributeMasterDeclarationOf(declared.declarations, platformCode);
  switch (declaration.kind) {
    case CategoryAttributeMasterDeclarationKind.UNREADABLE:
      return UNREADABLE_CATALOG;
    case CategoryAttributeMasterDeclarationKind.NO_MASTER:
      return { kind: CategoryAttributeCatalogReadingKind.NOT_DECLARED };
    case CategoryAttributeMasterDeclarationKind.DECLARED: {
      const { masterName } = declaration;
      const read = await readingOf(() => port.readCategoryAttributeMaster(masterName));
      const attributeChoices =
        read.isRead && categoryAttributeChoicesOfMaster(masterName, read.master);
      return attributeChoices
        ? { kind: CategoryAttributeCatalogReadingKind.READ, masterName, attributeChoices }
        : UNREADABLE_CATALOG;
    }
  }
}

/** A marketplace whose master this version does not know counts as one without a master. */
export function categoryAttributeMasterDeclarationOf(
  declarations: unknown,
  platformCode: string,
): CategoryAttributeMasterDeclaration {
  const read = platformDeclarations.safeParse(declarations);
  if (!read.success) {
    console.error('[settingsScreen] フリマの宣言を読めなかった', read.error);
    return { kind: CategoryAttributeMasterDeclarationKind.UNREADABLE };
  }
  const declared = read.data.platforms.find((one) => one.platformCode === platformCode);
  const masterName = Object.values(CategoryAttributeMasterName).find(
    (name) => name === declared?.categoryAttributeMasterName,
  );
  return masterName
    ? { kind: CategoryAttributeMasterDeclarationKind.DECLARED, masterName }
    : { kind: CategoryAttributeMasterDeclarationKind.NO_MASTER };
}

const platformDeclarations = record({
  platforms: listOf(
    record({ platformCode: z.string(), categoryAttributeMasterName: z.nullable(z.string()) }),
  ),
});

const UNREADABLE_CATALOG: CategoryAttributeCatalogReading = {
  kind: CategoryAttributeCatalogReadingKind.UNREADABLE,
  notice: noticeOfError(SettingsScreenErrorNumber.CATEGORY_ATTRIBUTE_MASTER_UNREADABLE),
};

async function readingOf<Reading>(read: () => Promise<Reading>): Promise<Reading | NotRead> {
  try {
    return await read();
  } catch (failure) {
    console.error('[settingsScreen] カテゴリの属性を読む口が投げた', failure);
    return { isRead: false };
  }
}
