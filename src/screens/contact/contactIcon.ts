import type { ContactType } from '../../messages/contact/ContactType';
import { Icons } from '../../ui/style/Icons';

export const contactIcon = (tpe: ContactType): Icons => {
  switch (tpe.__tpe) {
    case 'Group':
      return Icons.group;
    case 'Person':
      return tpe.gender ? { Female: Icons.female, Male: Icons.male }[tpe.gender] : Icons.person;
    case 'Anonymous':
      return tpe.phone ? Icons.phoneContact : Icons.emailContact;
    case 'AnonymousBusinessChat':
      return Icons.person;
  }
};
