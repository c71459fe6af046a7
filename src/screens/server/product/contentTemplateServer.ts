import * as z from 'zod/mini';
import {
  type ContentTemplateContent,
  contentTemplate,
} from '#screens/catalogue/settings/contentTemplateForm.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { listOf, record } from '#shared/serverClient/serverRecords.ts';
import { bodyAs, fieldAs, ScreenServerPort } from '../screenServerPort.ts';

export class SelvioContentTemplateServer extends ScreenServerPort {
  readonly readContentTemplates = () =>
    this.ask({
      operationId: 'read_content_templates',
      get: 'api/content-templates/',
      readDoneBody: fieldAs('content_templates', listOf(contentTemplate)),
    });

  readonly createContentTemplate = (content: ContentTemplateContent, isDefault: boolean) =>
    this.ask({
      operationId: 'create_content_template',
      post: 'api/content-templates/add/',
      body: { ...contentBodyOf(content), is_default: isDefault },
      readDoneBody: bodyAs(record({ contentTemplateId: z.int() })),
    });

  readonly editContentTemplate = (contentTemplateId: number, content: ContentTemplateContent) =>
    this.ask({
      operationId: 'edit_content_template',
      post: 'api/content-templates/edit/',
      body: { content_template_id: contentTemplateId, ...contentBodyOf(content) },
      readDoneBody: readNothing,
    });

  readonly deleteContentTemplate = (contentTemplateId: number) =>
    this.ask({
      operationId: 'delete_content_template',
      post: 'api/content-templates/remove/',
      body: { content_template_id: contentTemplateId },
      readDoneBody: readNothing,
    });

  readonly setDefaultContentTemplate = (contentTemplateId: number) =>
    this.ask({
      operationId: 'set_default_content_template',
      post: 'api/content-templates/set-default/',
      body: { content_template_id: contentTemplateId },
      readDoneBody: readNothing,
    });
}

function contentBodyOf(content: ContentTemplateContent): object {
  return {
    name: content.name,
    title_format: content.titleFormat,
    description_prefix: content.descriptionPrefix,
    description_suffix: content.descriptionSuffix,
  };
}

export type ContentTemplateServerPort = Pick<SelvioContentTemplateServer, 'readContentTemplates'>;
