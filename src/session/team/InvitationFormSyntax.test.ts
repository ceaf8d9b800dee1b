import { expect, test } from 'vitest';
import type { UserId } from '../../messages/shared/Ids';
import { initialInvitationForm } from './InvitationForm';
import * as InvitationFormSyntax from './InvitationFormSyntax';

const emails = (form: readonly { readonly email: string }[]) => form.map(({ email }) => email);
const type = (form = initialInvitationForm, index = 0, ...texts: readonly string[]) =>
  texts.reduce((edited, text) => InvitationFormSyntax.editAddress(edited, index, text), form);

test.each<[string, readonly string[], readonly string[]]>([
  ['pasted at once', ['ann@example.com'], ['ann@example.com']],
  ['typed letter by letter', ['ann@example.c', 'ann@example.co', 'ann@example.com'], ['ann@example.com', '']],
  ['incomplete', ['ann@', 'ann@e'], ['ann@e']],
])('adds an empty row only when an already complete address changes: %s', (_, texts, expected) => {
  expect(emails(type(undefined, 0, ...texts))).toEqual(expected);
});

test('never has more than one empty row', () => {
  const two = InvitationFormSyntax.appendEmptyRow(type(undefined, 0, 'ann@example.com'));
  expect(emails(InvitationFormSyntax.appendEmptyRow(two))).toEqual(['ann@example.com', '']);
  expect(emails(type(two, 0, 'ann@', 'ann@example.cz', 'ann@example.com '))).toEqual(['ann@example.com ', '']);
});

test('removes invited addresses, and keeps a failed invitation until its address changes', () => {
  const form = ['ann@example.com', 'petr@example.com', 'half@'].map((email) => ({ email }));
  const failure = { id: '1' as UserId, problem: 'Unanswered' } as const;
  const left = InvitationFormSyntax.applySendResult(
    InvitationFormSyntax.applySendResult(form, 'ann@example.com'),
    'petr@example.com',
    failure,
  );
  expect(left).toEqual([{ email: 'petr@example.com', ...failure }, { email: 'half@' }]);
  expect(InvitationFormSyntax.editAddress(left, 0, 'petr@example.com ')[0]).toMatchObject(failure);
  expect(InvitationFormSyntax.editAddress(left, 0, 'petr@example.co')[0]).toEqual({ email: 'petr@example.co' });

  const empty = InvitationFormSyntax.applySendResult([{ email: 'ann@example.com' }], 'ann@example.com');
  expect(empty).toEqual(initialInvitationForm);
  expect([left, empty].map(InvitationFormSyntax.isChanged)).toEqual([true, false]);
});
