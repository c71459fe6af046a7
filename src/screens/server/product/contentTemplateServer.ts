import type {
  ContentTemplate,
  ContentTemplateContent,
} from '#screens/catalogue/settings/contentTemplateForm.ts';
import { objectsOf, readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { type BodyReader, ScreenServerPort } from '../screenServerPort.ts';

export class SelvioContentTemplateServer extends ScreenServerPort {
  readonly readContentTemplates = () =>
    this.ask({
      operationId: 'read_content_templates',
      get: 'api/content-templates/',
      readDoneBody: (body, reading) =>
        objectsOf(reading, body, 'content_templates').map((template) =>
          contentTemplateOf(template, reading),
        ),
    });

  readonly createContentTemplate = (content: ContentTemplateContent, isDefault: boolean) =>
    this.ask({
      operationId: 'create_content_template',
      post: 'api/content-templates/add/',
      body: { ...contentBodyOf(content), is_default: isDefault },
      readDoneBody: (body, reading) => ({
        contentTemplateId: reading.integerOf(body, 'content_template_id'),
      }),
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

const contentTemplateOf: BodyReader<ContentTemplate> = (template, reading) => ({
  contentTemplateId: reading.integerOf(template, 'content_template_id'),
  name: reading.textOf(template, 'name'),
  titleFormat: reading.nullableTextOf(template, 'title_format'),
  descriptionPrefix: reading.textOf(template, 'description_prefix'),
  descriptionSuffix: reading.textOf(template, 'description_suffix'),
  isDefault: reading.booleanOf(template, 'is_default'),
});

function contentBodyOf(content: ContentTemplateContent): object {
  return {
    name: content.name,
    title_format: content.titleFormat,
    description_prefix: content.descriptionPrefix,
    description_suffix: content.descriptionSuffix,
  };
}
