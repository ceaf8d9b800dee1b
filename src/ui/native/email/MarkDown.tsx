import { Lexer, type MarkedToken, type Token, type Tokens } from 'marked';
import { createElement, Fragment, type ReactNode, useMemo } from 'react';
import { Text as HostText, Platform, StyleSheet, View } from 'react-native';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { openUrl } from '../LinkUtils';
import { Text } from '../Text';
import { decodeCharacterReferences } from './cleanHtml';

/** Replaces `<br>` with a line break and removes other tags. To save time, skips the text after the last ">". */
const removeTags = (html: string) => {
  const end = html.lastIndexOf('>') + 1;
  const tagged = html.slice(0, end);
  return tagged.replace(/<br\b[^>]*>/gi, '\n').replace(/<[^>]*>/g, '') + html.slice(end);
};

/** Renders parts without keys. React needs keys only if the parts can change their order. */
const renderEach = <T,>(parts: readonly T[], renderPart: (part: T, index: number) => ReactNode) =>
  createElement(Fragment, null, ...parts.map(renderPart));

const renderInline = (tokens: readonly Token[]): ReactNode =>
  renderEach(tokens as readonly MarkedToken[], (token) => {
    switch (token.type) {
      case 'link':
      case 'image':
        return (
          <Text style={Container.link} onPress={() => openUrl(token.href)}>
            {token.text === '' ? token.href : renderInline(token.tokens)}
          </Text>
        );
      case 'strong':
      case 'em':
      case 'del':
        return <HostText style={styles[token.type]}>{renderInline(token.tokens)}</HostText>;
      case 'codespan':
        return <HostText style={styles.code}>{token.text}</HostText>;
      case 'br':
        return '\n';
      case 'escape':
        return token.text;
      case 'text': // the parser does not decode character references
        return decodeCharacterReferences(token.text);
      case 'html':
        return removeTags(token.text);
      default:
        return null;
    }
  });

const listMarker = ({ ordered, start, items }: Tokens.List, index: number) => {
  if (items[index]?.task) return items[index].checked ? '☑' : '☐';
  return ordered ? `${(start || 1) + index}.` : '•';
};

const renderBlock = (token: MarkedToken): ReactNode => {
  switch (token.type) {
    case 'heading':
      return (
        <HostText role="heading" aria-level={token.depth} style={[styles.text, styles.heading, sizes[token.depth - 1]]}>
          {renderInline(token.tokens)}
        </HostText>
      );
    case 'paragraph':
      return <HostText style={styles.text}>{renderInline(token.tokens)}</HostText>;
    case 'text':
      return <HostText style={styles.text}>{renderInline(token.tokens ?? [token])}</HostText>;
    case 'list':
      return (
        <View role="list">
          {renderEach(token.items, (item, index) => (
            <View role="listitem" style={styles.item}>
              <HostText style={styles.text}>{listMarker(token, index)}</HostText>
              {renderBlocks(item.tokens, styles.inside)}
            </View>
          ))}
        </View>
      );
    case 'blockquote':
      return <View style={styles.quote}>{renderBlocks(token.tokens)}</View>;
    case 'code':
      return <HostText style={[styles.text, styles.code, styles.box]}>{token.text}</HostText>;
    case 'table':
      if (token.rows.length * token.header.length > maxParts)
        return renderBlock({ type: 'text', raw: token.raw, text: token.raw });
      return (
        <View role="table" style={styles.table}>
          {renderEach([token.header, ...token.rows], (cells) => (
            <View role="row" style={styles.row}>
              {renderEach(cells, ({ header, align, tokens }) => (
                <HostText
                  role="cell"
                  style={[styles.text, styles.cell, header && styles.strong, { textAlign: align ?? 'left' }]}
                >
                  {renderInline(tokens)}
                </HostText>
              ))}
            </View>
          ))}
        </View>
      );
    case 'hr':
      return <View style={styles.line} />;
    case 'html':
      return <HostText style={styles.text}>{decodeCharacterReferences(removeTags(token.text)).trim()}</HostText>;
    default:
      return null;
  }
};
const renderBlocks = (tokens: readonly Token[], style?: object) => (
  <View style={[styles.blocks, style]}>{renderEach(tokens as readonly MarkedToken[], renderBlock)}</View>
);

/**
 * Limits of the parser: nesting depth, number of parts, and milliseconds. Text beyond a limit is shown unformatted.
 * Otherwise, deep nesting would overflow the stack, and some texts would keep the parser busy for minutes.
 */
const [maxDepth, maxParts, timeLimitMs] = [50, 5000, 500];

/** A parser that returns the rest of the text unformatted once it has exceeded a limit. */
class BoundedLexer extends Lexer {
  depth = 0;
  partCount = 0;
  deadlineMs = Date.now() + timeLimitMs;
  /** Called before the parser reads each part. Returns the rest of the text as one part once a limit is exceeded. */
  takeRestAtLimit(rest: string) {
    const isOver = this.depth > maxDepth || this.partCount > maxParts || Date.now() > this.deadlineMs;
    const text = { type: 'text', raw: rest, text: rest };
    // The parser turns the text of some list items into a paragraph, which must have `tokens`.
    return isOver ? { ...text, tokens: [text] } : undefined;
  }
  readNested<T extends Token[]>(src: string, tokens: T, read: () => void): T {
    this.depth++;
    this.partCount++;
    const rest = this.takeRestAtLimit(src);
    if (rest) tokens.push(rest);
    else read();
    this.depth--;
    return tokens;
  }
  override blockTokens<T extends Token[]>(src: string, tokens = [] as Token[] as T, clipped?: boolean): T {
    return this.readNested(src, tokens, () => super.blockTokens(src, tokens, clipped));
  }
  override inlineTokens(src: string, tokens: Token[] = []): Token[] {
    const { deadlineMs } = this;
    // Each paragraph may use half of the remaining time, so that some time is left for the next paragraphs.
    if (this.depth === 0) this.deadlineMs = (Date.now() + deadlineMs) / 2;
    this.readNested(src, tokens, () => super.inlineTokens(src, tokens));
    this.deadlineMs = deadlineMs;
    return tokens;
  }
}
function takeRestAtLimit(this: { readonly lexer: Lexer }, rest: string) {
  return (this.lexer as BoundedLexer).takeRestAtLimit(rest);
}
const word = /\S+/g;
/**
 * Ends a plain text token after about 200 characters. Hermes, the JavaScript engine on phones, would otherwise search
 * the whole paragraph for the end of each token. Ends the token after a whole word, so no link or line break is split.
 */
const getTextTokenLimit = (rest: string) => {
  word.lastIndex = 200;
  return word.test(rest) ? word.lastIndex : rest.length;
};
const extensions = {
  block: [takeRestAtLimit],
  inline: [takeRestAtLimit],
  startInline: [getTextTokenLimit],
  renderers: {},
  childTokens: {},
};

/**
 * Matches the first 500 lines, and counts a code block as one line. Later lines stay unformatted, because each of them
 * could need its own view.
 */
const firstLines = /^(?:(?: {0,3}(```|~~~)[\s\S]*?(?:\n {0,3}\1|$))?.*\n?){0,500}/;
const parseText = (text: string): readonly Token[] => {
  const first = firstLines.exec(text)![0];
  const lexer = new BoundedLexer({ gfm: true, extensions });
  const tokens = lexer.blockTokens(first, lexer.tokens);
  if (first === text) return lexer.lex('');
  // The last block may continue after the first 500 lines. A list, table or quote is then formatted up to that point.
  // Any other block stays unformatted as a whole, so its inline tokens need not be parsed.
  const last = /^(list|table|blockquote)$/.test(tokens.at(-1)!.type) ? undefined : tokens.pop();
  if (last && 'tokens' in last && lexer.inlineQueue.at(-1)?.tokens === last.tokens) lexer.inlineQueue.pop();
  lexer.lex('');
  const rest = text.slice(first.length - (last?.raw.length ?? 0)).replace(/^\s*\n/, '');
  return [...tokens, { type: 'text', raw: rest, text: rest }];
};

/** Renders Markdown. Images are shown as links. */
export const MarkDown = ({ children }: { readonly children: string }) =>
  useMemo(() => renderBlocks(parseText(children.replace(/\r\n?/g, '\n'))), [children]);

const sizes = [FontSize.size24, FontSize.size20, FontSize.size16].map((fontSize) => ({ fontSize }));
const styles = StyleSheet.create({
  blocks: { gap: Dimensions.space8 },
  text: { color: Colors.black, fontSize: FontSize.size15, lineHeight: 21 },
  heading: { fontWeight: 'bold', lineHeight: 30 },
  strong: { fontWeight: 'bold' },
  em: { fontStyle: 'italic' },
  del: { textDecorationLine: 'line-through' },
  code: { fontFamily: Platform.select({ ios: 'Menlo', default: 'monospace' }), backgroundColor: Colors.grayBackground },
  box: { padding: Dimensions.space8 },
  item: { flexDirection: 'row', gap: Dimensions.space8 },
  inside: { flex: 1 },
  quote: { borderLeftWidth: Dimensions.space2, borderColor: Colors.grayLight, paddingLeft: Dimensions.space8 },
  table: { borderTopWidth: Dimensions.space1, borderColor: Colors.grayLight },
  row: { flexDirection: 'row', borderBottomWidth: Dimensions.space1, borderColor: Colors.grayLight },
  cell: { flex: 1, padding: Dimensions.space4 },
  line: { height: Dimensions.space1, backgroundColor: Colors.grayLight },
});
