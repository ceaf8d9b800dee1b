import type { CallLegContext, PublicNumber } from './CallLegContext';

export const publicNumber = (context: CallLegContext): PublicNumber | undefined => {
  if (context.__tpe === 'PublicCallLegContext') return context.number;
  return context.tpe.__tpe === 'VoiceApplication' ? context.tpe.publicNumber : undefined;
};
