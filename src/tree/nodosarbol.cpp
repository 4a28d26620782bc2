#include "tree/nodosarbol.h"

#include "tree/keys.h"

#include <algorithm>

QString Nodoarbol::Texto() const {
    return Llave == treeKey::initialization ? u"GRUPO_DE_"_s + caption : caption;
}

bool Nodoarbol::Negrita() const {
    return Llave == treeKey::root || Relativo == treeKey::root;
}

void Nodosarbol::add(const Nodoarbol &node) {
    m_places.insert(node.Llave, m_nodes.size());
    m_nodes.append(node);
}

Nodoarbol Nodosarbol::Consultanodo(const QString &key) const {
    return m_nodes.value(m_places.value(key, -1));
}

Nodoarbol Nodosarbol::destination(const QString &key) const {
    const Nodoarbol node = Consultanodo(key);
    return node.target.isEmpty() ? node : Consultanodo(node.target);
}

QString Nodosarbol::keyOfSegment(int segment) const {
    const auto found = std::ranges::find(m_nodes, segment, &Nodoarbol::segment);
    return found != m_nodes.end() && found->isSheet() ? found->Llave : QString();
}
