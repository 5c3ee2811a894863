/*
 * Draws an outlined card with a plus, a title and a line of text; it keeps no state and leaves it
 * to the caller what a click starts.
 */
import { Card, Icon } from '@/components';
import './newCard.css';

interface NewCardProps {
  title: string;
  description: string;
  onClick(): void;
}

/** The last card of a grid, which starts another one. */
export function NewCard({ title, description, onClick }: NewCardProps) {
  return (
    <Card variant="outline" className="qn-new-card" onClick={onClick}>
      <span className="qn-new-card__icon">
        <Icon name="plus" size={22} />
      </span>
      <span>
        <span className="qn-new-card__title">{title}</span>
        <span className="qn-new-card__text">{description}</span>
      </span>
    </Card>
  );
}
