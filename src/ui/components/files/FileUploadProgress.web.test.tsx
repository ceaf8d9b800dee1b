import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import type { Id } from '../../../core/Id';
import { Effect } from '../../../effect';
import type { ClientFileContent } from '../../../messages/shared/ClientMessageContent';
import type { UploadProgress } from '../../../services/files/UploadProgress';
import { FileUploadProgress, type FileUploadProgressEvent } from './FileUploadProgress';

const upload = (name: string, progress: UploadProgress) => ({ id: name as Id, fileName: name, uri: '', progress });
const uploads = [
  upload('there', { __tpe: 'Done', file: { fileId: '7', fileName: 'there' } as unknown as ClientFileContent }),
  upload('broken', { __tpe: 'Failed', reason: 'Unanswered', message: '' }),
  upload('going', { __tpe: 'Uploading', percent: 40.7, isStuck: true }),
];
const sentEvents: FileUploadProgressEvent[] = [];
const recordEvent = (event: FileUploadProgressEvent) => Effect.sync(() => void sentEvents.push(event));

const buttons = () =>
  page
    .getByRole('button')
    .elements()
    .map((button) => button.getAttribute('aria-label') ?? button.textContent);

test('shows the state of each upload, with the buttons for that state', async () => {
  mount(<FileUploadProgress uploads={uploads} showCancel showRemove showSendAgain signal={recordEvent} />);
  await expect.element(page.getByRole('progressbar', { name: 'going' })).toHaveAttribute('aria-valuenow', '40');
  await expect.element(page.getByText('Upload failed')).toBeVisible();
  await expect.element(page.getByText('Upload keeps failing. Still trying.')).toBeVisible();
  expect(buttons()).toEqual(['Cancel upload: going', 'Send again', 'Remove broken', 'Remove there']);
  for (const button of page.getByRole('button').all()) await button.click();
  expect(sentEvents).toEqual([
    { __tpe: 'CancelFileUpload', uploadId: 'going' },
    { __tpe: 'SendFileAgain', uploadId: 'broken' },
    { __tpe: 'CancelFileUpload', uploadId: 'broken' },
    { __tpe: 'RemoveUploadedFile', fileId: '7' },
  ]);
});

test('always has a button to remove a failed upload', async () => {
  mount(<FileUploadProgress uploads={uploads} showCancel={false} showRemove={false} signal={recordEvent} />);
  await expect.poll(buttons).toEqual(['Remove broken']);
});
