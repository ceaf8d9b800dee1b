import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { ContactId } from '../../messages/shared/Ids';
import { ContactModal } from './ContactModal';

test('shows long e-mail addresses in full, so that users can tell them apart', async () => {
  const emails = ['prague', 'brno'].map((city) => ({
    tpe: { __tpe: 'Work' } as const,
    email: `invoices.for.the.customers.in.the.whole.region.of.the.city.of.${city}@example.com`,
  }));
  const tpe = { __tpe: 'Person', lastName: 'Horáková' } as const;
  const contact = { ...ContactSyntax.blankContact('eva' as ContactId), tpe, emails };
  mount(<ContactModal contact={contact} type="Email" signal={() => Effect.void} />);
  for (const { email } of emails) {
    const text = page.getByText(email);
    await expect.element(text).toBeVisible();
    const { scrollWidth, clientWidth } = text.element();
    expect(scrollWidth).toBe(clientWidth);
  }
});
