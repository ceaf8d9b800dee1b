import { LinkifyIt } from 'linkify-it';
import type { ReactNode } from 'react';
import { Text as HostText, type TextProps } from 'react-native';
import { Container } from '../style/Container';
import { openUrl } from './LinkUtils';
import { Text } from './Text';

const links = new LinkifyIt({ fuzzyLink: true }).add('ftp:', null).add('//', null);

interface Props extends TextProps {
  readonly children: string;
  /** Renders the text between two positions, by default as plain text. */
  readonly renderRange?: (from: number, to: number) => ReactNode;
}

/** Text in which web and e-mail addresses are links. */
export const Hyperlink = ({ children: text, renderRange = (from, to) => text.slice(from, to), ...props }: Props) => {
  const parts: ReactNode[] = [];
  let renderedUpTo = 0;
  for (const { index, lastIndex, url } of links.match(text) ?? []) {
    parts.push(
      renderRange(renderedUpTo, index),
      <Text key={index} style={Container.link} onPress={() => openUrl(url)}>
        {renderRange(index, lastIndex)}
      </Text>,
    );
    renderedUpTo = lastIndex;
  }
  return (
    <HostText {...props}>
      {parts}
      {renderRange(renderedUpTo, text.length)}
    </HostText>
  );
};
