import styles from "./challenges.module.css";

const colours = ["#f5c518", "#ef4444", "#22c55e", "#60a5fa", "#a78bfa", "#f472b6", "#fb923c", "#2dd4bf"];
const sizes = [8, 6, 5];

const pieces = Array.from({ length: 20 }, (_, order) => {
  const size = sizes[order % sizes.length];
  return {
    left: `${(order * 37 + 3) % 100}%`,
    width: size,
    height: size,
    background: colours[order % colours.length],
    borderRadius: order % 2 === 0 ? "50%" : 0,
    animationDuration: `${1.2 + ((order * 7) % 9) / 10}s`,
    animationDelay: `${((order * 5) % 13) / 10}s`,
  };
});

/** Falls once through the whole window. */
export function Confetti() {
  return (
    <div className={styles.confetti} aria-hidden>
      {pieces.map((piece) => (
        <i key={piece.left} style={piece} />
      ))}
    </div>
  );
}
