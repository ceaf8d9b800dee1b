import { LinkifyIt } from 'linkify-it';
import type { ReactNode } from 'react';
import { Text as HostText, type TextProps } from 'react-native';
import { Container } from '../style/Container';
import { openUrl } from './LinkUtils';
import { Text } from './Text';

const links = new LinkifyIt({ fuzzyLink: true }).add('ftp:', null).add('//', null);

/** A text in which web and mail addresses are links. */
export const Hyperlink = ({ children: text, ...props }: TextProps & { readonly children: string }) => {
  const parts: ReactNode[] = [];
  let shown = 0;
  for (const { index, lastIndex, url } of links.match(text) ?? []) {
    parts.push(
      text.slice(shown, index),
      <Text key={index} style={Container.link} onPress={() => openUrl(url)}>
        {text.slice(index, lastIndex)}
      </Text>,
    );
    shown = lastIndex;
  }
  return (
    <HostText {...props}>
      {parts}
      {text.slice(shown)}
    </HostText>
  );
};
